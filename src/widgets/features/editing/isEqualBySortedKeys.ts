import { isSame } from '../../../shared/rules/versions.ts';

/** Whether two records say the same in all but the `ignored` fields. */
export function isEqualBySortedKeys<Fields extends object>(
  one: Fields | undefined,
  other: Fields | undefined,
  ignored: readonly (keyof Fields)[] = [],
): boolean {
  if (!one || !other) return one === other;
  const left = { ...one };
  // Left in, the other's says nothing new.
  for (const field of ignored) left[field] = other[field];
  return isSame(left, other);
}
