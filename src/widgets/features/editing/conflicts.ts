import { isSame } from './versions.ts';

/** A field that two people have changed in different ways. The path holds the names of fields, and the ids of entries. */
export interface Conflict {
  path: string[];
  mine: unknown;
  theirs: unknown;
}

const idOf = (value: unknown): unknown =>
  typeof value === 'object' && value ? (Reflect.get(value, 'id') ?? Reflect.get(value, '_id')) : undefined;

/** By their names or ids; none for what counts as a whole. */
function partsOf(value: unknown): Map<unknown, unknown> | undefined {
  if (typeof value !== 'object' || !value) return undefined;
  if (!Array.isArray(value)) return new Map(Object.entries(value));
  return value.every((entry) => typeof idOf(entry) === 'string')
    ? new Map(value.map((entry) => [idOf(entry), entry]))
    : undefined;
}

/** Where one merge has my version and the other theirs. */
export function conflictsBetween(mine: unknown, theirs: unknown, path: string[] = []): Conflict[] {
  if (isSame(mine, theirs)) return [];
  const [own, others] = [partsOf(mine), partsOf(theirs)];
  if (!own || !others || idOf(mine) !== idOf(theirs)) return [{ path, mine, theirs }];
  return [...own].flatMap(([name, value]) =>
    conflictsBetween(value, others.get(name), [...path, String(name)]),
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
