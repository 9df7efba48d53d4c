import { act } from '@testing-library/react';

import type { LiveMedia } from '../../../protocol/conference.ts';
import type { Shell } from '../../core/shell.ts';

interface Report extends Partial<Omit<LiveMedia, 'audio' | 'video'>> {
  audio?: Partial<LiveMedia['audio']>;
  video?: Partial<LiveMedia['video']>;
}

/** Plays the conference screen, which has joined and tells the shell what changed in its media. */
export function reportMedia(
  { sessionControl }: Pick<Shell, 'sessionControl'>,
  { audio, video, ...rest }: Report,
) {
  const before = sessionControl.live.get();
  const flows = { audio: { ...before.audio, ...audio }, video: { ...before.video, ...video } };
  act(() => sessionControl.follow({ ...before, isJoined: true, ...rest, ...flows }));
}
