import { listIn } from '../../../../shared/checks/listIn.ts';
import { endRecord } from '../../../app/server/outcome.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { editorSlice } from '../editor/editorSlice.ts';
import type { YearFilter } from './agendaRules.ts';
import { agendaSlice } from './agendaSlice.ts';

const { action } = agendaSlice;

const LIST = 'SCHEDULING';

/** By itself: the editor notes it without having the agenda's search. */
const DAY = 'SCHEDULING day';

/** How the agenda was left. */
interface Left {
  searchText: string;
  filters: YearFilter[];
}

type Needs = Pick<
  Widgets,
  | 'bookmarks'
  | 'createLogger'
  | 'keptWork'
  | 'line'
  | 'restClient'
  | 'shellBridge'
  | 'socketService'
  | 'widgetsStore'
>;

/** Fetches the user's scheduled calls, and cancels them. */
export function createAgenda(widgets: Needs) {
  const { bookmarks, restClient, shellBridge, socketService, widgetsStore, createLogger } = widgets;
  const { dispatch, getState } = widgetsStore;
  const logger = createLogger('Scheduling');
  let question: AbortController | undefined;

  function note() {
    const { searchText, filters } = agendaSlice.of(getState());
    bookmarks.keep(LIST, { view: { searchText, filters } satisfies Left });
  }

  async function ask(isShown: boolean): Promise<void> {
    question?.abort();
    const { signal } = (question = new AbortController());
    const [config, calls] = await Promise.allSettled([
      restClient.call('GET /api/callControl-scheduling/get/config', { signal }),
      restClient.call('GET /api/callControl-scheduling', { signal }).then(listIn),
    ]);
    if (signal.aborted) return;
    question = undefined;
    const fail = (what: string, error: unknown) => {
      logger.error(`Failed to fetch scheduling ${what}: `, error);
      if (!isShown) dispatch(action('SCHEDULING/RESPONSE_AGENDA', { calls: [], error }));
    };
    if (config.status === 'rejected') return fail('config', config.reason);
    dispatch(editorSlice.action('SCHEDULING/RESPONSE_CONFIG', { config: config.value.scheduling }));
    if (calls.status === 'rejected') return fail('calls', calls.reason);
    dispatch(action('SCHEDULING/RESPONSE_AGENDA', { calls: calls.value }));
  }

  function requestAgenda(): Promise<void> {
    dispatch(action('SCHEDULING/REQUEST_AGENDA'));
    return ask(false);
  }

  function search(searchText: string) {
    dispatch(action('SCHEDULING/SEARCHTEXT_CHANGED', searchText));
    note();
  }

  /** The calls that are shown stay until the new ones have come. */
  function refresh() {
    void (agendaSlice.of(getState()).status === 'loaded' ? ask(true) : requestAgenda());
  }

  return {
    requestAgenda,
    refresh,
    search,
    toggleYear(year: string) {
      const thisYear = String(new Date().getFullYear());
      dispatch(action('SCHEDULING/FILTERS_CHANGED', { year, thisYear }));
      note();
    },

    /** Looks for the same as when the agenda was left, until the calls are here. */
    open() {
      const left: Partial<Left> = bookmarks.find(LIST)?.view ?? {};
      dispatch(action('SCHEDULING/FILTERS_RESTORED', left.filters ?? []));
      search(left.searchText ?? '');
      dispatch(action('SCHEDULING/REQUEST_AGENDA'));
    },
    /** The day at which the agenda opens, as its time in ms, unless it begins anew. */
    dayInSight(): number | undefined {
      const { day }: { day?: number } = bookmarks.find(DAY)?.view ?? {};
      return day;
    },
    keepInSight: (day: number) => bookmarks.keep(DAY, { view: { day } }),

    /** Until `signal` ends it, the agenda hears what becomes of the calls. */
    follow(signal: AbortSignal) {
      socketService.on(
        'notification:new',
        (news) => news?.category?.startsWith('scheduled_call_') && refresh(),
        { signal },
      );
      shellBridge.on('scheduling:outdated', refresh, { signal });
    },

    /** Rejects when the call still stands. */
    async requestRemoveCall(callID: string): Promise<void> {
      const remove = () => restClient.call('DELETE /api/callControl-scheduling/:callID', { callID });
      await endRecord(widgets, `call ${callID}`, remove);
      dispatch(action('SCHEDULING/RESPONSE_REMOVE_CALL', { callID }));
      // A list that is on its way may still hold the call.
      if (question) refresh();
    },
  };
}
