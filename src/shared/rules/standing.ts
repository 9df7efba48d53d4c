import type { ConferenceState } from '../../protocol/conference.ts';

/** How somebody stands to a running call, as its state tells every member. */
export type Place =
  | 'present'
  /** Their line is lost; they are still in it. */
  | 'cutOff'
  /** They wait until a member decides. */
  | 'waiting'
  /** Was in it, and is being rung back. */
  | 'rung'
  | 'left'
  | 'outside';

type Areas = Pick<ConferenceState, 'activeArea' | 'waitingArea' | 'absentArea'>;

export function standingIn({ activeArea, waitingArea, absentArea }: Areas, id: string): Place {
  const isThis = (other: { id: string }) => other.id === id;
  const member = activeArea.participants.find(isThis);
  if (member) return member.isTimedOut ? 'cutOff' : 'present';
  if (waitingArea.participants.some(isThis)) return 'waiting';
  const absent = absentArea.participants.find(isThis);
  if (!absent) return 'outside';
  return absent.calledAgain === 'ringing' ? 'rung' : 'left';
}

/** Whether this member is the only one in the call. Who has merely lost their line is still there. */
export const isAlone = ({ activeArea: { participants } }: Pick<Areas, 'activeArea'>, id: string): boolean =>
  participants.length === 1 && participants[0]!.id === id;
