import { isRecord } from '../../../shared/checks/isRecord.ts';
import { areTexts, haveIds, idOf, isSame } from '../../../shared/rules/versions.ts';

/** A field that two people have changed in different ways. The path holds the names of fields, and the ids of entries. */
export interface Conflict {
  path: string[];
  mine: unknown;
  theirs: unknown;
}

/** What a merge joins one by one; none for what counts as a whole. `isEntry`: the record itself, or one in its lists. */
function partsOf(value: unknown, isEntry: boolean): Map<unknown, unknown> | undefined {
  if (haveIds(value)) return new Map(value.map((entry) => [idOf(entry), entry]));
  return (isEntry && isRecord(value)) || areTexts(value) ? new Map(Object.entries(value)) : undefined;
}

/** Where one merge has my version and the other theirs. */
export function conflictsBetween(
  mine: unknown,
  theirs: unknown,
  path: string[] = [],
  isEntry = true,
): Conflict[] {
  if (isSame(mine, theirs)) return [];
  const [own, others] = [partsOf(mine, isEntry), partsOf(theirs, isEntry)];
  if (!own || !others) return [{ path, mine, theirs }];
  return [...own].flatMap(([name, value]) =>
    conflictsBetween(value, others.get(name), [...path, String(name)], Array.isArray(mine)),
  );
}

/** The record with their version of one field. */
export function withTheirs<Value>(value: Value, { path: [name, ...path], theirs }: Conflict): Value {
  if (name === undefined) return theirs as Value;
  const change = (part: unknown) => withTheirs(part, { path, mine: undefined, theirs });
  return (
    Array.isArray(value)
      ? value.map((entry) => (idOf(entry) === name ? change(entry) : entry))
      : { ...value, [name]: change(Reflect.get(value as object, name)) }
  ) as Value;
}

const partAt = (value: unknown, name: string): unknown =>
  Array.isArray(value)
    ? value.find((entry) => idOf(entry) === name)
    : isRecord(value)
      ? value[name]
      : undefined;

/** Those that are left in `record`, which somebody has gone on writing. */
export const conflictsLeft = (conflicts: Conflict[], record: unknown): Conflict[] =>
  conflicts
    .map((conflict) => ({ ...conflict, mine: conflict.path.reduce(partAt, record) }))
    .filter(({ mine, theirs }) => mine !== undefined && !isSame(mine, theirs));
