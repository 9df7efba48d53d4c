import type { Participant } from '../../../../protocol/conference.ts';
import { isAlone } from '../../../../shared/rules/standing.ts';
import type { TextKey } from '../../../app/translations.ts';
import type { ConferenceSlice } from '../conferenceSlice.ts';
import { videoSender } from '../members.ts';
import { sectionsFor } from '../participants/rules.ts';
import { isVideoActive } from '../stage/picture.ts';

export interface Hint {
  text: TextKey;
  /** Without an icon the hint shows that something is loading. */
  icon?: string;
  /** What the member can do about it. */
  offer?: 'claim' | 'invite';
  /** The members with whom this one speaks while nobody shows a picture. */
  others?: Participant[];
  /** The people who have left and can be called again. */
  left?: Participant[];
  /** The names of those who may still come. */
  invited?: string[];
}

/** Whoever comes first waits for the others, and whoever is left has a call to end. */
const aloneText = ({ absentArea: { participants } }: ConferenceSlice['call']): TextKey =>
  participants.some(({ calledAgain }) => calledAgain !== 'ringing')
    ? 'conference.no-participants.left.text'
    : 'conference.no-participants.no-actions.text';

/** A note on what a picture doesn't show by itself: that nobody else is there, or that it stands still. */
export function noteFor(
  conference: ConferenceSlice,
  hint?: Hint,
): Required<Pick<Hint, 'text' | 'icon'>> | undefined {
  const { call, currentParticipant: me } = conference;
  const sender = videoSender(call);
  if (!sender) return undefined;
  if (isAlone(call, me.id)) return { text: aloneText(call), icon: 'person' };
  const isStanding = !hint && sender.id !== me.id && sender.isTimedOut;
  return isStanding ? { text: 'conference.picture.lost', icon: 'wifi_off' } : undefined;
}

/** So many of those who left last are offered. The list of members has them all. */
const MOST_CALLED_AGAIN = 3;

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
  const others = call.activeArea.participants.filter(({ id }) => id !== me.id);
  if (others.length > 0) {
    return me.skills.claim_session
      ? { text: 'conference.no-sender.text', icon: 'videocam_off', offer: 'claim', others }
      : { text: 'conference.no-sender.no-actions.text', icon: 'videocam_off', others };
  }
  const left = sectionsFor(me, call).left ? call.absentArea.participants.slice(-MOST_CALLED_AGAIN) : [];
  const invited = call.absentArea.participants.length === 0 ? call.invited : [];
  return me.skills.invite && isSignedIn
    ? { text: 'conference.no-participants.invite-text', icon: 'person', offer: 'invite', left, invited }
    : { text: 'conference.no-participants.no-actions.text', icon: 'person' };
}
