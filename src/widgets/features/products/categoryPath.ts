interface Step {
  _id: string;
}

/** A list replaces the path and null empties it. A category that is on it cuts it there; any other is stepped into. */
export function changePath<Entry extends Step>(path: Entry[], to: Entry[] | Entry | null): Entry[] {
  if (to === null) return [];
  if (Array.isArray(to)) return to;
  const position = path.findIndex(({ _id }) => _id === to._id);
  return position < 0 ? [...path, to] : path.slice(0, position + 1);
}

/** What `changePath` takes to go up one level. */
export const stepBack = <Entry>(path: Entry[]): Entry | null => path.at(-2) ?? null;

export const isSamePath = (one: Step[], other: Step[]): boolean =>
  one.length === other.length && one.every(({ _id }, position) => _id === other[position]?._id);

/** Each level of the catalogue has an address, so that Back leads through them. */
export const addressOfLevel = (id?: string): string => `/products${id ? `/${encodeURIComponent(id)}` : ''}`;

/** The path from the top level down to the category `id`. If parents form a circle, it ends where it would repeat. */
export function pathTo<Entry extends Step & { parentCategory: string | null }>(
  id: string | null,
  all: Entry[],
): Entry[] {
  const unused = new Map<string | null, Entry>(all.map((category) => [category._id, category]));
  const path: Entry[] = [];
  for (let entry = unused.get(id); entry; entry = unused.get(entry.parentCategory)) {
    unused.delete(entry._id);
    path.unshift(entry);
  }
  return path;
}
