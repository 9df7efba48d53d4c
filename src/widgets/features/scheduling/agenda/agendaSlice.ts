import type { ScheduledCall } from '../../../../protocol/sessions.ts';
import { slice } from '../../../app/store/slice.ts';
import { filtersOf, toggleYear, type YearFilter } from './agendaRules.ts';

interface Agenda {
  calls: ScheduledCall[];
  filters: YearFilter[];
  searchText: string;
  status: 'ready' | 'loading' | 'loaded' | 'error';
}

const initial: Agenda = { calls: [], filters: [], searchText: '', status: 'ready' };

export const agendaSlice = slice('scheduling.agenda', initial, {
  'SCHEDULING/REQUEST_AGENDA': (state): Agenda => ({ ...state, status: 'loading' }),
  'SCHEDULING/RESPONSE_AGENDA': (
    state,
    { calls, error }: { calls: ScheduledCall[]; error?: unknown },
  ): Agenda => ({
    ...state,
    calls,
    filters: error ? state.filters : filtersOf(calls, state.filters),
    status: error ? 'error' : 'loaded',
  }),
  'SCHEDULING/RESPONSE_REMOVE_CALL': (state, { callID }: { callID: string }) => ({
    ...state,
    calls: state.calls.filter((call) => call.callID !== callID),
  }),
  'SCHEDULING/FILTERS_CHANGED': (state, { year, thisYear }: { year: string; thisYear: string }) => ({
    ...state,
    filters: toggleYear(state.filters, year, thisYear),
  }),
  'SCHEDULING/FILTERS_RESTORED': (state, filters: YearFilter[]) => ({ ...state, filters }),
  'SCHEDULING/SEARCHTEXT_CHANGED': (state, searchText: string) => ({ ...state, searchText }),
});
