import type { MonitoredPeriod } from '../../../protocol/monitoring.ts';
import { isRecord } from '../../../shared/checks/isRecord.ts';
import { search } from '../../../shared/requests/rest.ts';
import { state, type Readable } from '../../../shared/state.ts';
import { saveFile } from '../../app/saveFile.ts';
import type { Widgets } from '../../app/widgets.ts';
import { endOf, getDateFilter, readDate, writeLocalDate } from './calendar.ts';
import { createGenericRequests } from './genericRequests.ts';
import { monitoringSlice, type TeamFilter } from './monitoringSlice.ts';

const { action, sender } = monitoringSlice;

/** No call can be older. */
const BEGINNING = new Date(2010, 0, 1);

/** An operation that loads what a part of the screen shows. */
export type Load =
  | 'updateConfig'
  | 'updateSelectableTeams'
  | 'updateDashboardSummary'
  | 'updateSessionDetails'
  | 'updateSessionStatistics'
  | 'updateInactiveUserStatistics'
  | 'updateNeverActiveUserStatistics'
  | 'updateRecentUserStatistics'
  | 'updateLiveUserStatistics';

/** How the last request of a load stands. "again": the one before had failed. */
type Standing = 'running' | 'again' | 'failed';

export const isRunning = (standing?: Standing): boolean => standing === 'running' || standing === 'again';

const record = <Answer>(answer: Answer) => (isRecord(answer) ? answer : undefined);

/** Leaves out entries that are no records. */
const list = <Entry>(answer: Entry[] | undefined) =>
  Array.isArray(answer) ? answer.filter(isRecord) : undefined;

/** The query of the file with the sessions that were listed; none when its dates are none. */
export function exportParams(params?: MonitoredPeriod): string | undefined {
  const [startDate, endDate] = [readDate(params?.startDate), readDate(params?.endDate)];
  return startDate && endDate && search({ startDate, endDate, teams: params?.teams });
}

/** What the monitoring screen asks of the server. A late answer never takes the place of a newer one's. */
export function createMonitoringActions(widgets: Widgets) {
  const { restClient, widgetsStore, createLogger } = widgets;
  const { call } = restClient;
  const { dispatch, getState } = widgetsStore;
  const logger = createLogger('Monitoring actions');
  const latest = new Map<Load, number>();
  const loads = state<Partial<Record<Load, Standing>>>({});
  const current = () => monitoringSlice.of(getState());

  /** What was loaded before stays when a request fails, or is answered with what `read` can't use. */
  async function load<Answer>(
    name: Load,
    request: Promise<Answer>,
    read: (answer: Answer) => Answer | undefined,
    take: (answer: Answer) => void,
  ): Promise<void> {
    const asked = (latest.get(name) ?? 0) + 1;
    latest.set(name, asked);
    const before = loads.get()[name];
    const hasFailed = before === 'failed' || before === 'again';
    loads.set({ ...loads.get(), [name]: hasFailed ? 'again' : 'running' });
    const isLatest = () => latest.get(name) === asked;
    try {
      const answer = read(await request);
      if (!isLatest()) return;
      if (answer === undefined) throw new Error(`The server's answer to ${name} can't be read.`);
      take(answer);
      loads.set({ ...loads.get(), [name]: undefined });
    } catch (error) {
      if (!isLatest()) return;
      loads.set({ ...loads.get(), [name]: 'failed' });
      logger.error(error);
    }
  }

  function periodParams(given: Partial<MonitoredPeriod> = {}): MonitoredPeriod {
    const { filterStartDate, filterEndDate, selectableTeamFilters } = current();
    const { calculatedStartDate, calculatedEndDate } = getDateFilter(filterStartDate, filterEndDate);
    return {
      startDate: writeLocalDate(calculatedStartDate),
      endDate: writeLocalDate(calculatedEndDate),
      teams: selectableTeamFilters.map(({ selectedTeams }) => selectedTeams.map(({ id }) => id)),
      ...given,
    };
  }

  const userList =
    (name: Load, type: 'INACTIVE' | 'NEVER_ACTIVE' | 'RECENT', path: 'inactive' | 'neveractive' | 'recent') =>
    (given?: Partial<MonitoredPeriod>) => {
      dispatch(action(`REQUEST_UPDATE_${type}_USER_STATISTICS`));
      // No screen that lists users has a field for the end: they are those since a day.
      const endDate = writeLocalDate(endOf('days', new Date()));
      const query = periodParams({ endDate, ...given });
      const request = call(`GET /api/monitoring/users/${path}`, { query });
      return load(name, request, list, (users) =>
        dispatch(action(`RESPONSE_UPDATE_${type}_USER_STATISTICS`, users)),
      );
    };

  return {
    ...createGenericRequests({ restClient, widgetsStore }, logger),
    /** How the last request of each stands; what has arrived is missing. */
    loads: loads as Readable<ReturnType<typeof loads.get>>,

    updateConfig() {
      dispatch(action('REQUEST_UPDATE_CONFIG'));
      return load('updateConfig', call('GET /api/monitoring/config'), record, (config) =>
        dispatch(action('RESPONSE_UPDATE_CONFIG', config)),
      );
    },

    updateSelectableTeams({ isTree = true } = {}) {
      dispatch(action('REQUEST_SELECTABLE_TEAMS'));
      const request = call('GET /api/monitoring/teams', { query: { tree: isTree, showEmptyFields: true } });
      return load('updateSelectableTeams', request, list, (selectableTeams) =>
        dispatch(action('RESPONSE_SELECTABLE_TEAMS', { selectableTeams })),
      );
    },

    /** Loads the summary of all teams and all times. */
    updateDashboardSummary() {
      dispatch(action('REQUEST_DASHBOARD_SUMMARY'));
      const query = {
        teams: '' as const,
        startDate: writeLocalDate(BEGINNING),
        endDate: writeLocalDate(new Date()),
      };
      return load(
        'updateDashboardSummary',
        call('GET /api/monitoring/dashboard', { query }),
        record,
        (dashboardSummary) => dispatch(action('RESPONSE_DASHBOARD_SUMMARY', { dashboardSummary })),
      );
    },

    updateSessionDetails(given?: Partial<MonitoredPeriod>) {
      dispatch(action('REQUEST_UPDATE_SESSION_DETAILS'));
      const params = periodParams(given);
      return load(
        'updateSessionDetails',
        call('GET /api/monitoring/calls/list', { query: params }),
        list,
        (data) => dispatch(action('RESPONSE_UPDATE_SESSION_DETAILS', { data, params })),
      );
    },

    updateSessionStatistics(given?: Partial<MonitoredPeriod>) {
      dispatch(action('REQUEST_UPDATE_SESSION_STATISTICS'));
      const request = call('GET /api/monitoring/calls/usage', { query: periodParams(given) });
      return load('updateSessionStatistics', request, record, (statistics) =>
        dispatch(action('RESPONSE_UPDATE_SESSION_STATISTICS', statistics)),
      );
    },

    updateInactiveUserStatistics: userList('updateInactiveUserStatistics', 'INACTIVE', 'inactive'),
    updateNeverActiveUserStatistics: userList(
      'updateNeverActiveUserStatistics',
      'NEVER_ACTIVE',
      'neveractive',
    ),
    updateRecentUserStatistics: userList('updateRecentUserStatistics', 'RECENT', 'recent'),

    updateLiveUserStatistics() {
      dispatch(action('REQUEST_UPDATE_LIVE_USER_STATISTICS'));
      return load(
        'updateLiveUserStatistics',
        call('GET /api/monitoring/users/live'),
        record,
        ({ registered, anonymous }) => {
          const live = { registered: list(registered), anonymous: list(anonymous) };
          dispatch(action('RESPONSE_UPDATE_LIVE_USER_STATISTICS', live));
        },
      );
    },

    /** Saves the sessions as a file, and tells whether there is one; `urlParams` come from `exportParams`. */
    async requestSessionDetailsExport({ urlParams }: { urlParams: string }): Promise<boolean> {
      dispatch(action('REQUEST_SESSION_DETAILS_EXPORT'));
      try {
        const { data, ...response } = await restClient.post(
          `/monitoring/calls/list/download${urlParams}`,
          undefined,
          { responseType: 'blob' },
        );
        if (!(data instanceof Blob)) throw new Error('The server answered without a file.');
        saveFile(widgets, data, 'session-details.csv');
        dispatch(action('RESPONSE_SESSION_DETAILS_EXPORT', { response }));
        return true;
      } catch (error) {
        dispatch(action('RESPONSE_SESSION_DETAILS_EXPORT', { error }));
        logger.error(error);
        return false;
      }
    },

    setSelectableTeamFilters: (filters: TeamFilter[]) =>
      void dispatch(action('SET_SELECTABLE_TEAM_FILTERS', filters)),
    setFilterStartDate: sender(dispatch)('SET_FILTER_START_DATE'),
    setFilterEndDate: sender(dispatch)('SET_FILTER_END_DATE'),
    setFilterMonthAmount: sender(dispatch)('SET_FILTER_MONTH_AMOUNT'),
    selectTeam: sender(dispatch)('SELECT_TEAM'),
    updateSelectedTeam: sender(dispatch)('UPDATE_SELECTED_TEAM'),
  };
}
