import { isSame } from '../../../shared/rules/versions.ts';

/** Whether two records say the same in all but the `ignored` fields. */
export function isEqualBySortedKeys<Fields extends object>(
  one: Fields | undefined,
  other: Fields | undefined,
  ignored: readonly (keyof Fields)[] = [],
): boolean {
  if (!one || !other) return one === other;
  const left = { ...one };
  // With the other's value, the field can't differ.
  for (const field of ignored) left[field] = other[field];
  return isSame(left, other);
}
