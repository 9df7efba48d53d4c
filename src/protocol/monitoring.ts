/** Whether a part of the monitoring is shown. It isn't, where the server names none. */
interface Switch {
  enabled?: boolean;
}

export interface UserListConfig extends Switch {
  /** Some installations have it as text. */
  max_table_rows_per_page?: number | string;
}

export type CalendarUnit = 'days' | 'weeks' | 'months' | 'quarters' | 'years';

/** The last so many units, or the whole one that lies so far back. */
export type QuickFilterDefault =
  | { period: 'past_period'; key: string; count: number }
  | { period: 'calendar_period'; key: string; amount: number };

export interface MonitoringConfig {
  call_statistic?: Switch & {
    overview?: Switch;
    usage_graph?: Switch;
    concurrent_session_graph?: Switch;
    session_details?: Switch;
  };
  user_statistics?: Switch & {
    live_users?: UserListConfig;
    recent_user_activity?: UserListConfig;
    inactive_users?: UserListConfig;
    never_active_users?: UserListConfig;
  };
  filter?: {
    quickfilter?: {
      past_period?: Partial<Record<CalendarUnit, number[]>>;
      calendar_period?: Partial<Record<CalendarUnit, number[]>>;
      default?: QuickFilterDefault;
    };
  };
}

export interface TeamNode {
  id: string;
  name: string;
  children?: TeamNode[];
  payload?: { name?: string };
}

/** Durations are seconds. */
export interface DashboardSummary {
  numberOfConnectedUsers: number;
  numberOfCurrentCalls: number;
  totalCallDuration: number;
  avgCallDuration: number;
  numberOfCalls: number;
}

/** What is missing counts as 0. */
export interface SessionStatistics {
  totalCallDuration?: number;
  avgCallDuration?: number;
  numberOfCalls?: number;
  callTypes?: { regular?: number; planned?: number };
  participantTypes?: { registered?: number; anonymous?: number };
  numberOfParticipantsData?: Partial<
    Record<'zero' | 'one' | 'two' | 'threeToFive' | 'sixToTen' | 'tenOrMore', number>
  >;
}

export interface ListedSession {
  startDate?: string | null;
  endDate?: string | null;
  numberOfParticipants?: number;
}

/** Its fields are the columns of a table. */
export type MonitoredUser = Record<string, unknown>;

export interface LiveUsers {
  registered?: MonitoredUser[];
  anonymous?: { name: string }[];
}

/** ISO 8601 dates; of each list of teams a call or a user must belong to one. */
export interface MonitoredPeriod {
  startDate: string;
  endDate: string;
  teams: string[][];
}

declare module './contract.ts' {
  interface Rest {
    'GET /api/monitoring/config': { answer: MonitoringConfig };
    'GET /api/monitoring/teams': {
      query: { tree: boolean; showEmptyFields: boolean };
      answer: TeamNode[];
    };
    'GET /api/monitoring/dashboard': {
      query: Omit<MonitoredPeriod, 'teams'> & { teams: '' };
      answer: DashboardSummary;
    };
    'GET /api/monitoring/calls/list': { query: MonitoredPeriod; answer: ListedSession[] };
    'GET /api/monitoring/calls/usage': { query: MonitoredPeriod; answer: SessionStatistics };
    'POST /api/monitoring/calls/list/download': { query: MonitoredPeriod; answer: Blob };
    'GET /api/monitoring/users/recent': { query: MonitoredPeriod; answer: MonitoredUser[] };
    'GET /api/monitoring/users/inactive': { query: MonitoredPeriod; answer: MonitoredUser[] };
    'GET /api/monitoring/users/neveractive': { query: MonitoredPeriod; answer: MonitoredUser[] };
    'GET /api/monitoring/users/live': { answer: LiveUsers };
  }
}
