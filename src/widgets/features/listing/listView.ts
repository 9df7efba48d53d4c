import { finderOf } from '../../../shared/rules/searchable.ts';

type Direction = 'up' | 'down';

/** What a person has chosen in the head of a list. */
export interface ListView<Filter extends string> {
  searchText: string;
  sort: { key: 'date' | 'name'; direction: Direction };
  /** The switches that are on. */
  filters: Filter[];
}

export const NEWEST_FIRST: ListView<never> = {
  searchText: '',
  sort: { key: 'date', direction: 'down' },
  filters: [],
};

type Sort = ListView<never>['sort'];

export const sortAfter = (sort: Sort, key: Sort['key']): Sort => ({
  key,
  direction: sort.key === key && sort.direction === 'up' ? 'down' : 'up',
});

/** An entry with all that is needed to find and to order it. */
export interface Listed<Entry, Filter extends string> {
  entry: Entry;
  name: string;
  date: string | number;
  /** The search looks at each. */
  texts: string[];
  is: Record<Filter, boolean>;
}

const compare = <Key extends string | number>(one: Key, other: Key) =>
  one < other ? -1 : Number(one > other);

/** Every switch that is on widens the list; the search narrows it. */
export function visibleEntries<Entry, Filter extends string>(
  listed: Listed<Entry, Filter>[],
  { searchText, sort, filters }: ListView<Filter>,
): Entry[] {
  const isFound = finderOf(searchText);
  const sign = sort.direction === 'up' ? 1 : -1;
  // What has no date comes last in either direction.
  const momentOf = (date: string | number) => new Date(date).getTime() || sign * Infinity;
  return listed
    .filter(({ is }) => filters.length === 0 || filters.some((filter) => is[filter]))
    .filter(({ texts }) => texts.some(isFound))
    .toSorted((one, other) =>
      sort.key === 'date'
        ? sign * compare(momentOf(one.date), momentOf(other.date))
        : sign * compare(one.name.toLowerCase(), other.name.toLowerCase()),
    )
    .map(({ entry }) => entry);
}
