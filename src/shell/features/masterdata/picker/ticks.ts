/** What the picker shows, and whether it has a tick. */
export interface Item {
  _id: string;
  name: string;
  selected?: boolean;
}

/** Where one item is wanted, the latest tick takes the place of the one before. */
export const toggle = <One extends Item>(items: readonly One[], id: string, multiple: boolean): One[] =>
  items.map((item) => {
    if (item._id === id) return { ...item, selected: !item.selected };
    return item.selected && !multiple ? { ...item, selected: false } : item;
  });

/** Ticks those that were chosen before. */
export const withTicks = <One extends Item>(
  items: readonly One[],
  chosen: readonly Pick<Item, '_id'>[] = [],
): One[] => {
  const ids = new Set(chosen.map(({ _id }) => _id));
  return items.map((item) => (ids.has(item._id) ? { ...item, selected: true } : item));
};

/** A record without a name takes no list down. */
export const byName = (one: Item, other: Item) =>
  String(one.name ?? '').localeCompare(String(other.name ?? ''), undefined, { sensitivity: 'base' });
