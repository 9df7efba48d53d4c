import type { ConferenceState } from '../../../src/protocol/conference.ts';
import { holdsSkill } from '../../../src/shared/rules/permissions.ts';
import type { StoredUser } from '../../core/records.ts';
import { DAY } from '../../core/time.ts';
import type { CallRecord } from './table.ts';

/** Notes may come so late: somebody who lost their page with the call finds their text at the next start. */
const LONGEST_DELAY = DAY;

/** The ids of all who can write the notes of a call, or could when they left it. */
export const notesWriters = ({ activeArea, absentArea }: ConferenceState): Set<string> =>
  new Set(
    [...activeArea.participants, ...absentArea.participants]
      .filter((member) => holdsSkill('conference_notes_save', member))
      .map(({ id }) => id),
  );

/** What somebody may write in the call they can still save right after it. `state` is that of a call that runs on. */
export function mayAddNotes(
  { members, endedAt = Date.now() }: CallRecord,
  user: Pick<StoredUser, '_id'>,
  state?: ConferenceState,
): boolean {
  const member = members.find((one) => one.user === user._id);
  if (!member) return false;
  return state
    ? notesWriters(state).has(member.id)
    : member.couldWriteNotes === true && Date.now() - endedAt < LONGEST_DELAY;
}
