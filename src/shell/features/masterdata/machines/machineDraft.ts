import type { Machine } from '../../../../protocol/machines.ts';
import { isSame, merge } from '../../../../shared/rules/versions.ts';
import { entriesOf, type FieldEntry } from '../fields/rules.ts';

/** A machine while it's written. */
interface MachineDraft extends Pick<Machine, 'name' | 'description' | 'teams'> {
  /** The record, whose further fields go back as they came. */
  stored: Machine | null;
  /** Id of its type. */
  type: string;
  fields: FieldEntry[];
}

export const draftOf = (stored: Machine | null): MachineDraft => ({
  stored,
  name: stored?.name ?? '',
  description: stored?.description ?? '',
  type: stored?.type?._id ?? '',
  teams: stored?.teams ?? [],
  fields: entriesOf(stored?.fields),
});

const valueIn = ({ fields }: MachineDraft, id: string) => fields.find(({ field }) => field._id === id)?.value;

/** `mine` with what others have changed since `before`, value by value. Which ones there are depends on the type. */
export function joinDrafts(before: MachineDraft, mine: MachineDraft, theirs: MachineDraft): MachineDraft {
  const joined = merge(before, mine, theirs);
  if (mine.type !== before.type) return { ...joined, fields: mine.fields };
  const fields = theirs.fields.map((entry) => {
    const value = valueIn(mine, entry.field._id);
    const isUntouched = value === undefined || isSame(value, valueIn(before, entry.field._id));
    return isUntouched ? entry : { ...entry, value };
  });
  return { ...joined, fields };
}
