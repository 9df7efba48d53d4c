import type { CallEditLock } from '../../../../protocol/callRecords.ts';
import type { UserRecord } from '../../../../protocol/user.ts';
import { longestText } from '../../../../shared/rules/callNotes.ts';
import { teamsOf, type CallEntry, type Team } from '../callEntry.ts';

type Me = Partial<Pick<UserRecord, '_id' | 'email' | 'role'>>;

export type LockState = 'free' | 'held' | 'gone';

/** "held" is by somebody else; "gone" is the record. */
export function readLock(lock: Partial<CallEditLock> | undefined, me: Me): LockState {
  if (lock?.exists !== true) return 'gone';
  return !lock.editor || lock.editor === me.email ? 'free' : 'held';
}

export const mayEdit = (me: Me, editor: string | null) =>
  me.role === 'expert' && readLock({ exists: true, editor }, me) === 'free';

export const isOwnCall = ({ owner }: CallEntry, me: Me) => owner === me._id;

const TEXT_FIELDS = ['title', 'short_description', 'long_description', 'location'] as const;
export type TextField = (typeof TEXT_FIELDS)[number];

const isTooLong = (field: TextField, edited: CallEntry, stored: CallEntry) =>
  edited[field] !== stored[field] && (edited[field]?.length ?? 0) > longestText(field, stored[field]);

const EDITABLE = [...TEXT_FIELDS, 'endDate', 'tags', 'team', 'knowledgebase'] as const;

export type Edits = Partial<Pick<CallEntry, (typeof EDITABLE)[number]>>;

/** What differs between the form as it was opened and as it is. Nothing else is the user's to write. */
export const editsOf = (opened: CallEntry, edited: CallEntry): Edits =>
  Object.fromEntries(
    EDITABLE.filter((field) => JSON.stringify(opened[field]) !== JSON.stringify(edited[field])).map(
      (field) => [field, edited[field]],
    ),
  );

/** The sharing after a click on one team's box. */
export function setTeamsInSelectedCall(call: CallEntry, teams: Team[], flipped: Team): Edits {
  const marked = teamsOf(call, teams);
  const team = teams.filter((one) => marked.includes(one) !== (one === flipped)).map(({ _id }) => _id);
  return { team, knowledgebase: team.length > 0 };
}

/** An end that was chosen lies between the start and `nowDate`. The stored one stays, whatever it is. */
export function isEndValid({ startDate, endDate }: CallEntry, stored: Date | null, nowDate: Date): boolean {
  if (endDate?.getTime() === stored?.getTime()) return true;
  return endDate !== null && endDate <= nowDate && (startDate === null || endDate >= startDate);
}

/** The fields that cannot be saved as they are in the form. */
export const invalidFields = (edited: CallEntry, stored: CallEntry, nowDate: Date): (keyof Edits)[] => [
  ...TEXT_FIELDS.filter((field) => isTooLong(field, edited, stored)),
  ...(isEndValid(edited, stored.endDate, nowDate) ? [] : ['endDate' as const]),
];
