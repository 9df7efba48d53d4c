import { isRecord } from '../checks/isRecord.ts';
import { areTexts, haveIds, idOf, isSame } from './versions.ts';

/**
 * A field that two people have changed in different ways. The path holds the names of fields, and the ids of entries. Where
 * one has deleted the entry that the other has changed, that version is undefined.
 */
export interface Conflict {
  path: string[];
  mine: unknown;
  theirs: unknown;
  /** The files of my version went with the entry that they have deleted. */
  hasLostFiles?: boolean;
}

/** Whether it is about an entry as a whole. A language that one version lacks is none. */
export const isDeletion = ({ mine, theirs }: Conflict): boolean =>
  (mine === undefined && isRecord(theirs)) || (theirs === undefined && isRecord(mine));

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

/**
 * Where `merged` would write over a value that somebody else has changed since `before`, at whatever depth it stands. A
 * list without ids is none: who merges it has their own way to keep what is in both.
 */
export function contestedIn(
  before: unknown,
  merged: unknown,
  theirs: unknown,
  path: string[] = [],
): Conflict[] {
  // A server may keep an empty text where nothing was.
  if (isSame(merged, theirs) || isSame(theirs, before) || !(theirs || before)) return [];
  const [old, own, others] = [before, merged, theirs].map((value) => partsOf(value, true));
  if (!own || !others) return Array.isArray(merged) ? [] : [{ path, mine: merged, theirs }];
  return [...own].flatMap(([name, value]) =>
    contestedIn(old?.get(name), value, others.get(name), [...path, String(name)]),
  );
}

const entryOf = (list: unknown[], id: unknown) => list.find((entry) => idOf(entry) === id);

/** The entries that one has deleted since `base`, and the other has changed: these a merge keeps. */
export const deletionsIn = <Edited extends object>(
  merged: Edited,
  base: Edited,
  mine: Edited,
  theirs: Edited,
): Conflict[] =>
  Object.entries(merged).flatMap(([field, list]: [string, unknown]) => {
    const sides = [base, mine, theirs].map((side): unknown => Reflect.get(side, field));
    if (!haveIds(list) || !sides.every(haveIds)) return [];
    return list.flatMap((entry) => {
      const id = idOf(entry);
      const [before, own, others] = sides.map((side) => entryOf(side, id));
      const conflict: Conflict = { path: [field, String(id)], mine: own && entry, theirs: others && entry };
      if (own && !others) conflict.hasLostFiles = !isSame(own, entry);
      return before && isDeletion(conflict) ? [conflict] : [];
    });
  });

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
  Array.isArray(value) ? entryOf(value, name) : isRecord(value) ? value[name] : undefined;

/** The conflicts that are left in `record`, which somebody has gone on writing. */
export const conflictsLeft = (conflicts: Conflict[], record: unknown): Conflict[] =>
  conflicts.flatMap((conflict) => {
    const written = conflict.path.reduce(partAt, record);
    if (written === undefined) return [];
    // The merge has brought back what I had deleted.
    if (isDeletion(conflict) && conflict.mine === undefined) return [conflict];
    return isSame(written, conflict.theirs) ? [] : [{ ...conflict, mine: written }];
  });

/** The merged record once somebody has chosen: of `theirs` the stored version stays, of the others mine. */
export function settled<Edited extends object>(
  record: Edited,
  conflicts: Conflict[],
  theirs: Conflict[],
): Edited {
  const pathOf = ({ path }: Conflict) => path.join(' ');
  const areTheirs = new Set(theirs.map(pathOf));
  return conflicts.reduce((chosen, conflict) => {
    const isTheirs = areTheirs.has(pathOf(conflict));
    if (!isDeletion(conflict)) return isTheirs ? withTheirs(chosen, conflict) : chosen;
    if (conflict[isTheirs ? 'theirs' : 'mine'] !== undefined) return chosen;
    const [field, id] = conflict.path as [string, string];
    const list = Reflect.get(chosen, field) as unknown[];
    return { ...chosen, [field]: list.filter((entry) => idOf(entry) !== id) };
  }, record);
}
