import type { TextKey } from '../../../app/translations.ts';
import type { ConferenceSlice } from '../conferenceSlice.ts';
import { videoSender } from '../members.ts';

interface Hint {
  text: TextKey;
  /** Offers to show the own picture. */
  canShare?: boolean;
}

/** What the middle of the screen tells: that this member is alone, or that nobody shows a picture. */
export function hintFor({ call, currentParticipant }: ConferenceSlice): Hint | undefined {
  if (call.version === null) return undefined;
  if (call.activeArea.participants.length <= 1) return { text: 'conference.no-participants.no-actions.text' };
  if (videoSender(call)) return undefined;
  return currentParticipant.skills.claim_session
    ? { text: 'conference.no-sender.text', canShare: true }
    : { text: 'conference.no-sender.no-actions.text' };
}
