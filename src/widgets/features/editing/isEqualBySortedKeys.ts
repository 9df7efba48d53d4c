/** The order of the records' own fields doesn't count; that of lists and of the fields further down does. */
export function isEqualBySortedKeys<Fields extends object>(
  one: Fields | undefined,
  other: Fields | undefined,
  ignored: readonly (keyof Fields)[] = [],
): boolean {
  if (!one || !other) return one === other;
  const written = (record: Fields) =>
    JSON.stringify(
      Object.entries(record)
        .filter(([key]) => !ignored.some((field) => field === key))
        .toSorted(([a], [b]) => a.localeCompare(b)),
    );
  return written(one) === written(other);
}
