import { isAlone } from '../../../../shared/rules/standing.ts';
import type { TextKey } from '../../../app/translations.ts';
import type { ConferenceSlice } from '../conferenceSlice.ts';
import { videoSender } from '../members.ts';
import { isVideoActive } from '../stage/picture.ts';

export interface Hint {
  text: TextKey;
  /** Without an icon the hint shows that something is loading. */
  icon?: string;
  /** What the member can do about it. */
  offer?: 'claim' | 'invite';
}

/** What a picture doesn't show by itself: that nobody else is there to see it, or that it stands still. */
export function noteFor({
  call,
  currentParticipant: me,
}: ConferenceSlice): Required<Omit<Hint, 'offer'>> | undefined {
  const sender = videoSender(call);
  if (sender?.id === me.id)
    return isAlone(call, me.id)
      ? { text: 'conference.no-participants.no-actions.text', icon: 'person' }
      : undefined;
  return sender?.isTimedOut ? { text: 'conference.picture.lost', icon: 'wifi_off' } : undefined;
}

const connecting: Hint = { text: 'conference.picture.connecting' };
const paused: Hint = { text: 'conference.picture.paused', icon: 'videocam_off' };
const blocked: Hint = { text: 'conference.picture.blocked', icon: 'videocam_off' };

/** The hint in the middle of the screen while there is no picture. */
export function hintFor(conference: ConferenceSlice, isSignedIn: boolean): Hint | undefined {
  const { call, currentParticipant: me } = conference;
  if (call.version === null) return connecting;
  const sender = videoSender(call);
  if (sender) {
    // The 3D viewer and AR take the stage of the members who run them. The others watch a picture like any other.
    const isStageTaken = me.live.features.some(({ name, mode }) =>
      sender.id === me.id ? name !== 'whiteboard' : name === 'cad-viewer' && mode === 'interactive',
    );
    if (isStageTaken) return undefined;
    if (sender.live.video.muted && sender.live.video.inError) return blocked;
    if (sender.live.video.muted || me.live.video.isDecoupled) return paused;
    return isVideoActive(conference) && sender.live.video.isConnected ? undefined : connecting;
  }
  if (call.activeArea.participants.length > 1)
    return me.skills.claim_session
      ? { text: 'conference.no-sender.text', icon: 'videocam_off', offer: 'claim' }
      : { text: 'conference.no-sender.no-actions.text', icon: 'videocam_off' };
  return me.skills.invite && isSignedIn
    ? { text: 'conference.no-participants.invite-text', icon: 'person', offer: 'invite' }
    : { text: 'conference.no-participants.no-actions.text', icon: 'person' };
}
