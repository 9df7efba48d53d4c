import type {
  DashboardSummary,
  ListedSession,
  LiveUsers,
  MonitoredPeriod,
  MonitoredUser,
  MonitoringConfig,
  SessionStatistics,
  TeamNode,
} from '../../../protocol/monitoring.ts';
import { sets, slice } from '../../app/store/slice.ts';

/** Figures of any of these teams; several filters must all hold. */
export interface TeamFilter {
  id: string;
  selectedTeams: TeamNode[];
}

export interface UserStatistics {
  inactive: MonitoredUser[];
  recent: MonitoredUser[];
  live: LiveUsers;
  /** Missing until it was loaded. */
  neveractive?: MonitoredUser[];
}

/** The list, and what was asked for it. */
export interface Sessions {
  data: ListedSession[];
  params?: MonitoredPeriod;
}

/** Further statistics that a server may offer, each with the flag that tells of a running request. */
const GENERIC_REQUESTS = {
  ACCESSES: 'requestUpdateAccessesInProgress',
  ACUMULATED_DURATION: 'requestUpdateAcumulatedDurationInProgress',
  AVERAGE_SESSION_DURATION: 'requestUpdateAverageSessionDurationInProgress',
  FILTERED_TEAMS: 'requestUpdateFilteredTeamsInProgress',
  INACTIVE_USERS: 'requestUpdateInactiveUsersInProgress',
  LIVE_SESSIONS: 'requestUpdateLiveSessionsInProgress',
  LIVE_USERS: 'requestingLiveUsersInProgress',
  NEVER_ACTIVE_USERS: 'requestUpdateNeverActiveUsersInProgress',
  SESSIONS: 'requestUpdateSessionsInProgress',
  SESSION_DETAILS_ACTIVATED: 'requestUpdateSessionDetailsActivatedInProgress',
  TEAMS: 'requestUpdateTeamsInProgress',
  USAGE_DATA: 'requestUpdateUsageDataInProgress',
  USERS: 'updatingUsersInProgress',
} as const;

type GenericRequest = keyof typeof GENERIC_REQUESTS;

export interface Monitoring extends Partial<Record<(typeof GENERIC_REQUESTS)[GenericRequest], boolean>> {
  dashboardSummary: DashboardSummary;
  selectableTeams: TeamNode[];
  selectableTeamFilters: TeamFilter[];
  filterStartDate: Date | null;
  filterEndDate: Date | null;
  filterMonthAmount: number;
  config: MonitoringConfig;
  /** Without a list before the first answer. */
  sessions: Partial<Sessions>;
  sessionStatistics: SessionStatistics;
  userStatistics: UserStatistics;
  selectedTeams: string[];
  selectedTeam: string;
  liveSessions: unknown[];
  users: unknown[];
  usageData: unknown[];
  liveUsers: unknown[];
  teams: unknown[];
  filteredTeams: unknown[];
  accesses: number;
  acumulatedDuration: number;
  amountOfSessions: number;
  averageSessionDuration: number;
  dashboard: object;
  error?: boolean;
}

const initial: Monitoring = {
  dashboardSummary: {
    numberOfConnectedUsers: 0,
    numberOfCurrentCalls: 0,
    totalCallDuration: 0,
    avgCallDuration: 0,
    numberOfCalls: 0,
  },
  selectableTeams: [],
  selectableTeamFilters: [],
  filterStartDate: null,
  filterEndDate: null,
  filterMonthAmount: 1,
  config: {},
  sessions: {},
  sessionStatistics: {},
  userStatistics: { inactive: [], recent: [], live: {} },
  selectedTeams: [],
  selectedTeam: '',
  liveSessions: [],
  users: [],
  usageData: [],
  liveUsers: [],
  teams: [],
  filteredTeams: [],
  accesses: 0,
  acumulatedDuration: 0,
  amountOfSessions: 0,
  averageSessionDuration: 0,
  dashboard: {},
};

export interface GenericFailure {
  error: true;
  errorMessage: unknown;
}

type GenericHandlers = Record<`REQUEST_UPDATE_${GenericRequest}`, (state: Monitoring) => Monitoring> &
  Record<
    `RESPONSE_UPDATE_${GenericRequest}`,
    (state: Monitoring, answer: object | GenericFailure) => Monitoring
  >;

const genericHandlers = Object.fromEntries(
  Object.entries(GENERIC_REQUESTS).flatMap(([name, flag]) => [
    [`REQUEST_UPDATE_${name}`, (state: Monitoring) => ({ ...state, [flag]: true })],
    [
      `RESPONSE_UPDATE_${name}`,
      (state: Monitoring, answer: object) => ({
        ...state,
        ...('error' in answer ? { error: true } : answer),
        [flag]: false,
      }),
    ],
  ]),
) as GenericHandlers;

const same = (state: Monitoring) => state;

const setsUsers =
  <List extends keyof UserStatistics>(list: List) =>
  (state: Monitoring, answer: UserStatistics[List]): Monitoring => ({
    ...state,
    userStatistics: { ...state.userStatistics, [list]: answer },
  });

export const monitoringSlice = slice('monitoring', initial, {
  ...genericHandlers,

  REQUEST_UPDATE_DASHBOARD_DATA: same,
  RESPONSE_UPDATE_DASHBOARD_DATA: (state, dashboard: object) => ({ ...state, dashboard }),

  REQUEST_SELECTABLE_TEAMS: same,
  RESPONSE_SELECTABLE_TEAMS: sets<Monitoring, 'selectableTeams'>,
  REQUEST_DASHBOARD_SUMMARY: same,
  RESPONSE_DASHBOARD_SUMMARY: sets<Monitoring, 'dashboardSummary'>,
  REQUEST_UPDATE_CONFIG: same,
  RESPONSE_UPDATE_CONFIG: (state, config: MonitoringConfig) => ({ ...state, config }),
  REQUEST_UPDATE_SESSION_DETAILS: same,
  RESPONSE_UPDATE_SESSION_DETAILS: (state, sessions: Sessions) => ({ ...state, sessions }),
  REQUEST_UPDATE_SESSION_STATISTICS: same,
  RESPONSE_UPDATE_SESSION_STATISTICS: (state, sessionStatistics: SessionStatistics) => ({
    ...state,
    sessionStatistics,
  }),
  REQUEST_UPDATE_INACTIVE_USER_STATISTICS: same,
  RESPONSE_UPDATE_INACTIVE_USER_STATISTICS: setsUsers('inactive'),
  REQUEST_UPDATE_NEVER_ACTIVE_USER_STATISTICS: same,
  RESPONSE_UPDATE_NEVER_ACTIVE_USER_STATISTICS: setsUsers('neveractive'),
  REQUEST_UPDATE_RECENT_USER_STATISTICS: same,
  RESPONSE_UPDATE_RECENT_USER_STATISTICS: setsUsers('recent'),
  REQUEST_UPDATE_LIVE_USER_STATISTICS: same,
  RESPONSE_UPDATE_LIVE_USER_STATISTICS: setsUsers('live'),
  REQUEST_SESSION_DETAILS_EXPORT: same,
  RESPONSE_SESSION_DETAILS_EXPORT: (state, _outcome: { response: unknown } | { error: unknown }) => state,

  SET_SELECTABLE_TEAM_FILTERS: (state, selectableTeamFilters: TeamFilter[] = []) => ({
    ...state,
    selectableTeamFilters,
  }),
  SET_FILTER_START_DATE: (state, { filterStartDate = null }: { filterStartDate?: Date | null }) => ({
    ...state,
    filterStartDate,
  }),
  SET_FILTER_END_DATE: (state, { filterEndDate = null }: { filterEndDate?: Date | null }) => ({
    ...state,
    filterEndDate,
  }),
  SET_FILTER_MONTH_AMOUNT: (state, { filterMonthAmount }: { filterMonthAmount?: number }) => ({
    ...state,
    filterMonthAmount: filterMonthAmount || 1,
  }),
  SELECT_TEAM: (state, teams: unknown) => ({
    ...state,
    selectedTeams: Array.isArray(teams) ? teams.map(({ id }: { id: string }) => id) : state.selectedTeams,
  }),
  UPDATE_SELECTED_TEAM: (state, selectedTeam: string) => ({ ...state, selectedTeam }),
});
