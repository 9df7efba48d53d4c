import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import type { Logger } from '../../app/logger.ts';
import type { Widgets } from '../../app/widgets.ts';
import { monitoringSlice, type GenericFailure } from './monitoringSlice.ts';

const { action } = monitoringSlice;

type Params = Record<string, unknown>;

const given = (params: Params = {}) => params;
const none = () => ({});

/**
 * Operations for further statistics that an installation's server may have: `name` is the one that the server knows, and
 * `params` makes the request's parameters of the operation's argument. No screen asks for them: people see what
 * `monitoringActions.ts` loads.
 */
const REQUESTS = {
  updateAccesses: { name: 'accesses', type: 'ACCESSES', params: given },
  updateAcumulatedDuration: { name: 'acumulatedDuration', type: 'ACUMULATED_DURATION', params: given },
  updateAverageSessionDuration: {
    name: 'averageSessionDuration',
    type: 'AVERAGE_SESSION_DURATION',
    params: given,
  },
  updateDashboardData: { name: 'dashboard', type: 'DASHBOARD_DATA', params: none },
  updateFilteredTeams: { name: 'filteredTeams', type: 'FILTERED_TEAMS', params: none },
  updateInactiveUsers: {
    name: 'inactiveUsers',
    type: 'INACTIVE_USERS',
    params: (timeFrame?: unknown) => ({ timeFrame }),
  },
  updateLiveSessions: { name: 'liveSessions', type: 'LIVE_SESSIONS', params: none },
  updateLiveUsers: { name: 'liveUsers', type: 'LIVE_USERS', params: none },
  updateSessions: { name: 'sessions', type: 'SESSIONS', params: given },
  updateTeams: { name: 'teams', type: 'TEAMS', params: none },
  updateUsers: { name: 'users', type: 'USERS', params: given },
} as const;

type Operations = {
  [Operation in keyof typeof REQUESTS]: (
    ...argument: Parameters<(typeof REQUESTS)[Operation]['params']>
  ) => Promise<void>;
};

export function createGenericRequests(
  { restClient, widgetsStore: { dispatch, getState } }: Pick<Widgets, 'restClient' | 'widgetsStore'>,
  logger: Pick<Logger, 'error'>,
) {
  /** Never rejects. */
  async function unwrap(request: Promise<{ data: unknown }>): Promise<{ data: unknown } | GenericFailure> {
    try {
      const { success, data, error } = fieldsOf((await request).data);
      return success === true ? { data } : { error: true, errorMessage: error };
    } catch (error) {
      logger.error('Unable to execute api call.', error);
      return { error: true, errorMessage: error };
    }
  }

  async function monitoringFetch({ name, type }: (typeof REQUESTS)[keyof typeof REQUESTS], params: Params) {
    const { selectedTeams } = monitoringSlice.of(getState());
    const all = selectedTeams.includes('unset') ? params : { ...params, selectedTeam: selectedTeams };
    dispatch(action(`REQUEST_UPDATE_${type}`));
    const answer = await unwrap(restClient.get(`monitoring/${name}`, { params: all }));
    dispatch(action(`RESPONSE_UPDATE_${type}`, 'data' in answer ? fieldsOf(answer.data) : answer));
  }

  const operations = Object.fromEntries(
    Object.entries(REQUESTS).map(([operation, request]) => [
      operation,
      (argument?: Params) => monitoringFetch(request, request.params(argument)),
    ]),
  ) as Operations;

  return {
    ...operations,
    async updateUsageData(): Promise<void> {
      dispatch(action('REQUEST_UPDATE_USAGE_DATA'));
      const answer = await restClient
        .call('GET /api/usage/')
        .then(({ data }) => ({ usageData: data }))
        .catch((error: unknown): GenericFailure => {
          logger.error('Unable to execute api call.', error);
          return { error: true, errorMessage: 'Unable to load UsageData' };
        });
      dispatch(action('RESPONSE_UPDATE_USAGE_DATA', answer));
    },
  };
}
