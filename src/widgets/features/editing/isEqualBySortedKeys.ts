/** Neither the order of the records' own fields counts nor one without a value; that of lists and further down does. */
export function isEqualBySortedKeys<Fields extends object>(
  one: Fields | undefined,
  other: Fields | undefined,
  ignored: readonly (keyof Fields)[] = [],
): boolean {
  if (!one || !other) return one === other;
  const written = (record: Fields) =>
    JSON.stringify(
      Object.entries(record)
        .filter(([key, value]) => value !== undefined && !ignored.some((field) => field === key))
        .toSorted(([a], [b]) => a.localeCompare(b)),
    );
  return written(one) === written(other);
}
