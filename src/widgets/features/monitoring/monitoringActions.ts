import type { MonitoredPeriod } from '../../../protocol/monitoring.ts';
import { events } from '../../../shared/events.ts';
import { search } from '../../../shared/rest.ts';
import { saveByLink } from '../../../shared/saveByLink.ts';
import type { Widgets } from '../../app/widgets.ts';
import { getDateFilter, readDate, writeLocalDate } from './calendar.ts';
import { createGenericRequests } from './genericRequests.ts';
import { monitoringSlice, type TeamFilter } from './monitoringSlice.ts';

const { action, sender } = monitoringSlice;

/** When the first calls can have been. */
const BEGINNING = new Date(2010, 0, 1);

const isList = Array.isArray;
const isRecord = (answer: unknown) => typeof answer === 'object' && answer !== null && !isList(answer);

/** The query of the file with the sessions that were listed; none when its dates are none. */
export function exportParams(params?: MonitoredPeriod): string | undefined {
  const [startDate, endDate] = [readDate(params?.startDate), readDate(params?.endDate)];
  return startDate && endDate && search({ startDate, endDate, teams: params?.teams });
}

/** What the monitoring screen asks of the server. A late answer never takes the place of a newer one's. */
export function createMonitoringActions({
  restClient,
  widgetsStore,
  createLogger,
}: Pick<Widgets, 'restClient' | 'widgetsStore' | 'createLogger'>) {
  const { call } = restClient;
  const { dispatch, getState } = widgetsStore;
  const logger = createLogger('Monitoring actions');
  const failures = events<{ load: void }>();
  const latest = new Map<string, number>();
  const current = () => monitoringSlice.of(getState());

  function failed(error: unknown) {
    logger.error(error);
    failures.send('load');
  }

  /** What was loaded before stays when a request fails. */
  async function load<Answer>(
    kind: string,
    request: Promise<Answer>,
    isAnswer: (answer: unknown) => boolean,
    take: (answer: Answer) => void,
  ): Promise<void> {
    const asked = (latest.get(kind) ?? 0) + 1;
    latest.set(kind, asked);
    const isLatest = () => latest.get(kind) === asked;
    try {
      const answer = await request;
      if (!isLatest()) return;
      if (!isAnswer(answer)) throw new Error(`The server's answer is no ${kind}.`);
      take(answer);
    } catch (error) {
      if (isLatest()) failed(error);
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
    (name: 'INACTIVE' | 'NEVER_ACTIVE' | 'RECENT', path: 'inactive' | 'neveractive' | 'recent') =>
    (given?: Partial<MonitoredPeriod>) => {
      dispatch(action(`REQUEST_UPDATE_${name}_USER_STATISTICS`));
      const request = call(`GET /api/monitoring/users/${path}`, { query: periodParams(given) });
      return load(path, request, isList, (users) =>
        dispatch(action(`RESPONSE_UPDATE_${name}_USER_STATISTICS`, users)),
      );
    };

  return {
    ...createGenericRequests({ restClient, widgetsStore }, logger),
    failures: { on: failures.on },

    updateConfig() {
      dispatch(action('REQUEST_UPDATE_CONFIG'));
      return load('config', call('GET /api/monitoring/config'), isRecord, (config) =>
        dispatch(action('RESPONSE_UPDATE_CONFIG', config)),
      );
    },

    updateSelectableTeams({ isTree = true } = {}) {
      dispatch(action('REQUEST_SELECTABLE_TEAMS'));
      const request = call('GET /api/monitoring/teams', { query: { tree: isTree, showEmptyFields: true } });
      return load('teams', request, isList, (selectableTeams) =>
        dispatch(action('RESPONSE_SELECTABLE_TEAMS', { selectableTeams })),
      );
    },

    /** Of all teams and all times. */
    updateDashboardSummary() {
      dispatch(action('REQUEST_DASHBOARD_SUMMARY'));
      const query = {
        teams: '' as const,
        startDate: writeLocalDate(BEGINNING),
        endDate: writeLocalDate(new Date()),
      };
      return load('summary', call('GET /api/monitoring/dashboard', { query }), isRecord, (dashboardSummary) =>
        dispatch(action('RESPONSE_DASHBOARD_SUMMARY', { dashboardSummary })),
      );
    },

    updateSessionDetails(given?: Partial<MonitoredPeriod>) {
      dispatch(action('REQUEST_UPDATE_SESSION_DETAILS'));
      const params = periodParams(given);
      return load('sessions', call('GET /api/monitoring/calls/list', { query: params }), isList, (data) =>
        dispatch(action('RESPONSE_UPDATE_SESSION_DETAILS', { data, params })),
      );
    },

    updateSessionStatistics(given?: Partial<MonitoredPeriod>) {
      dispatch(action('REQUEST_UPDATE_SESSION_STATISTICS'));
      const request = call('GET /api/monitoring/calls/usage', { query: periodParams(given) });
      return load('statistics', request, isRecord, (statistics) =>
        dispatch(action('RESPONSE_UPDATE_SESSION_STATISTICS', statistics)),
      );
    },

    updateInactiveUserStatistics: userList('INACTIVE', 'inactive'),
    updateNeverActiveUserStatistics: userList('NEVER_ACTIVE', 'neveractive'),
    updateRecentUserStatistics: userList('RECENT', 'recent'),

    updateLiveUserStatistics() {
      dispatch(action('REQUEST_UPDATE_LIVE_USER_STATISTICS'));
      return load('live users', call('GET /api/monitoring/users/live'), isRecord, (live) =>
        dispatch(action('RESPONSE_UPDATE_LIVE_USER_STATISTICS', live)),
      );
    },

    /** Saves the sessions as a file; `urlParams` come from `exportParams`. */
    async requestSessionDetailsExport({ urlParams }: { urlParams: string }) {
      dispatch(action('REQUEST_SESSION_DETAILS_EXPORT'));
      try {
        const { data, ...response } = await restClient.post(
          `/monitoring/calls/list/download${urlParams}`,
          undefined,
          { responseType: 'blob' },
        );
        if (!(data instanceof Blob)) throw new Error('The server answered without a file.');
        saveByLink(data, 'session-details.csv');
        dispatch(action('RESPONSE_SESSION_DETAILS_EXPORT', { response }));
      } catch (error) {
        dispatch(action('RESPONSE_SESSION_DETAILS_EXPORT', { error }));
        failed(error);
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

export type MonitoringActions = ReturnType<typeof createMonitoringActions>;
