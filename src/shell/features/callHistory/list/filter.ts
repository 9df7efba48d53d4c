import { KNOWLEDGEBASE_FILTERS, STATUS_FILTERS, type CallQuery } from '../../../../protocol/callRecords.ts';

/** What the search box and the filter panel hold. */
export interface Filters {
  searchText: string;
  /** The first and the last day. Either is invalid while somebody types it. */
  myDate: Date | null;
  myDate2: Date | null;
  /** The e-mail address of a participant, or empty. */
  selectedContact: string;
  status: keyof typeof STATUS_FILTERS;
  knowledgebase: keyof typeof KNOWLEDGEBASE_FILTERS;
  /** A team's id, or empty. */
  team: string;
}

export const NO_FILTERS: Filters = {
  searchText: '',
  myDate: null,
  myDate2: null,
  selectedContact: '',
  status: 'ALL',
  knowledgebase: 'ALL',
  team: '',
};

export interface CallFilter extends Pick<CallQuery, 'searchText' | 'knowledgebase' | 'status'> {
  dateFrom: Date | null;
  dateTo: Date | null;
  team: string | null;
  participant?: string;
}

/** A year that is still being typed is none yet. */
const midnightOf = (date: Date | null) =>
  date && date.getFullYear() >= 1000 ? new Date(date.getFullYear(), date.getMonth(), date.getDate()) : null;

export const filterOf = (filters: Filters): CallFilter => ({
  dateFrom: midnightOf(filters.myDate),
  dateTo: midnightOf(filters.myDate2),
  searchText: filters.searchText,
  team: filters.team || null,
  ...(filters.selectedContact && { participant: filters.selectedContact }),
  knowledgebase: KNOWLEDGEBASE_FILTERS[filters.knowledgebase],
  status: STATUS_FILTERS[filters.status],
});

const written = (value?: Date | string | null) =>
  value instanceof Date ? value.toISOString() : (value ?? '');

export const queryOf = (filter: CallFilter): CallQuery => ({
  dateFrom: written(filter.dateFrom),
  dateTo: written(filter.dateTo),
  knowledgebase: filter.knowledgebase,
  participant: written(filter.participant),
  searchText: filter.searchText,
  status: filter.status,
  team: written(filter.team),
});

/** The query of the exports' links. */
export const getFilterString = (filter?: CallFilter) =>
  Object.entries(filter ?? {})
    .filter(([, value]) => value)
    .map(([name, value]) => `${name}=${encodeURIComponent(written(value))}`)
    .join('&');

export const isSameFilter = (one: Filters, other: Filters) =>
  getFilterString(filterOf(one)) === getFilterString(filterOf(other));
