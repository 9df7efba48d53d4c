import { expect, it, vi } from 'vitest';

import type { NativeSound } from '../../../core/host/host.ts';
import { openNativeSound } from './nativeSound.ts';

const [PLAYING, STOPPED] = [2, 4];

it.each([
  ['a call that goes on is heard again after each end of a sound', '1', true],
  ['without a call the sound goes back to nobody', '', false],
])('%s', (_, callID, isInCall) => {
  const calls: string[] = [];
  const shell = {
    app: { overrideSink: () => void calls.push('loudspeaker') },
    callControl: { getCallID: () => callID },
    host: { restartSound: () => void calls.push('call') },
  } as unknown as Parameters<typeof openNativeSound>[0];
  let tell = (_status: number) => {};
  const open: Parameters<typeof openNativeSound>[1] = (_path, { onStatus }) => {
    tell = onStatus;
    return { release: () => void calls.push('released') } as NativeSound;
  };
  const onStatus = vi.fn();
  const sound = openNativeSound(shell, open, 'voice.m4a', { onDone() {}, onError() {}, onStatus });

  tell(PLAYING);
  expect(calls).toEqual([]);
  tell(STOPPED);
  sound.release();
  const again = ['call', 'loudspeaker'];
  expect(calls).toEqual(isInCall ? [...again, 'released', ...again] : ['released']);
  expect(onStatus.mock.calls).toEqual([[PLAYING], [STOPPED]]);
});
