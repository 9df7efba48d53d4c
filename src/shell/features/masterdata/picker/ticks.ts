/** What the picker shows, and whether it has a tick. */
export interface Item {
  _id: string;
  name: string;
  selected?: boolean;
}

/** Where one item is wanted, a second tick isn't taken: the first has to go before. */
export function toggle<One extends Item>(items: readonly One[], id: string, multiple: boolean): One[] {
  const isFull = !multiple && items.some(({ selected }) => selected);
  return items.map((item) =>
    item._id === id && (item.selected || !isFull) ? { ...item, selected: !item.selected } : item,
  );
}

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
