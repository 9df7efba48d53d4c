/** Without a destination the item was let go outside its list. */
export interface Drop {
  source: { index: number };
  destination?: { index: number } | null;
}

/** The items after `drop`; the same list when nothing has moved. */
export function afterDrop<Item>(items: Item[], { source, destination }: Drop): Item[] {
  const item = items[source.index];
  if (item === undefined || !destination || destination.index === source.index) return items;
  return items.toSpliced(source.index, 1).toSpliced(destination.index, 0, item);
}
