import type {
  CalendarUnit,
  MonitoredPeriod,
  MonitoredUser,
  MonitoringConfig,
} from '../../../src/protocol/monitoring.ts';
import type { ApiFamily } from '../../core/api.ts';
import { csvOf } from '../../core/documents/csv.ts';
import { sendDocument } from '../../core/documents/download.ts';
import type { StoredUser } from '../../core/records.ts';
import { administrator, dateOf, invalidBody } from '../../core/request.ts';
import { hasShape } from '../../core/shape.ts';
import { createConnectedTime } from '../connection/connectedTime.ts';
import { createDemoColleagues } from '../contacts/demoColleagues.ts';
import { createCallRecords } from '../records/callRecords.ts';
import {
  callsIn,
  durationsOf,
  fitsTeams,
  hasEnded,
  listed,
  statisticsOf,
  type Period,
} from './statistics.ts';

const on = { enabled: true };
const THIS_AND_LAST: Partial<Record<CalendarUnit, number[]>> = {
  months: [0, 1],
  quarters: [0, 1],
  years: [0, 1],
};

const CONFIG: MonitoringConfig = {
  call_statistic: {
    ...on,
    overview: on,
    usage_graph: on,
    concurrent_session_graph: on,
    session_details: on,
  },
  user_statistics: {
    ...on,
    live_users: on,
    recent_user_activity: on,
    inactive_users: on,
    never_active_users: on,
  },
  filter: {
    quickfilter: {
      past_period: { days: [1, 7, 30, 90] },
      calendar_period: THIS_AND_LAST,
      default: { period: 'past_period', key: 'days', count: 30 },
    },
  },
};

const COUNTING = { work: 30 };

type Sent = { query: Partial<Record<keyof MonitoredPeriod, string>>; list(name: 'teams'): unknown[] };

const timeOf = (text?: string) => {
  const date = dateOf(text);
  if (!date) throw invalidBody();
  return Date.parse(date);
};

function periodOf({ query, list }: Sent): Period {
  const teams = list('teams');
  if (!hasShape(teams, [['text']])) throw invalidBody();
  return { from: timeOf(query.startDate), to: timeOf(query.endDate), teams };
}

/** What administrators read about calls and users. Every figure is counted anew. */
export const monitoring: ApiFamily = (route, platform) => {
  const { records, presence, service } = platform;
  const callRecords = service(createCallRecords);
  const colleagues = service(createDemoColleagues);
  const connectedTime = service(createConnectedTime);

  const ended = (sent: Sent) => callsIn(callRecords.all(), periodOf(sent));

  const rowOf = ({ name, email, role, team = '' }: StoredUser) => ({
    name,
    email,
    role,
    team: records.teams.get(team)?.name ?? null,
  });

  function liveUsers() {
    const clients = presence.all().map(({ sender }) => sender);
    const people = clients.flatMap(({ user }) => (user ? { user, ...connectedTime.of(user) } : []));
    const known = new Set(people.map(({ user }) => user._id));
    const registered = [...people, ...colleagues.online().filter(({ user }) => !known.has(user._id))].map(
      ({ user, connectedSince = null, device = null }) => ({ ...rowOf(user), connectedSince, device }),
    );
    const anonymous = clients.filter(({ user }) => !user).map(({ id }) => ({ name: id }));
    return { registered, anonymous };
  }

  /** When they were there last; missing when they never were. */
  function lastThere(user: StoredUser): string | undefined {
    if (presence.isOnline(user)) return new Date().toISOString();
    return [user.lastLogin, connectedTime.of(user).lastConnection]
      .filter((date) => date !== undefined)
      .toSorted()
      .at(-1);
  }

  const usersWho = (
    sent: Sent,
    belong: (lastConnection: string | undefined, from: number) => boolean,
  ): MonitoredUser[] => {
    const period = periodOf(sent);
    return records.users
      .all()
      .filter(({ teams }) => fitsTeams(teams, period))
      .map((user) => ({ user, lastConnection: lastThere(user) }))
      .filter(({ lastConnection }) => belong(lastConnection, period.from))
      .map(({ user, lastConnection }) => ({
        ...rowOf(user),
        created: user.created ?? null,
        ...(lastConnection && { lastConnection }),
      }));
  };

  route('GET /api/monitoring/config', (c) => {
    administrator(c, platform);
    return CONFIG;
  });

  route('GET /api/monitoring/teams', (c, { query }) => {
    administrator(c, platform);
    const teams = records.teams.all().map(({ _id, name }) => ({ id: _id, name, children: [] }));
    return query.tree === 'false' || teams.length === 0
      ? teams
      : [{ id: 'all', name: 'Company', children: teams }];
  });

  route('GET /api/monitoring/dashboard', COUNTING, (c, { query }) => {
    administrator(c, platform);
    const period = { from: timeOf(query.startDate), to: timeOf(query.endDate), teams: [] };
    const calls = callRecords.all();
    const { registered, anonymous } = liveUsers();
    return {
      ...durationsOf(callsIn(calls, period)),
      numberOfCurrentCalls: calls.filter((call) => !hasEnded(call)).length,
      numberOfConnectedUsers: registered.length + anonymous.length,
    };
  });

  route('GET /api/monitoring/calls/list', COUNTING, (c, sent) => {
    administrator(c, platform);
    return ended(sent).map(listed);
  });

  route('GET /api/monitoring/calls/usage', COUNTING, (c, sent) => {
    administrator(c, platform);
    return statisticsOf(ended(sent));
  });

  route('POST /api/monitoring/calls/list/download', COUNTING, (c, sent) => {
    administrator(c, platform);
    const rows = ended(sent)
      .map(listed)
      .map(({ startDate, endDate, numberOfParticipants }) => [startDate, endDate, numberOfParticipants]);
    const head = ['Session started', 'Session ended', 'Participant count'];
    return sendDocument(c, 'session-details', 'csv', csvOf([head, ...rows]));
  });

  route('GET /api/monitoring/users/recent', (c, sent) => {
    administrator(c, platform);
    return usersWho(sent, (last, from) => last !== undefined && Date.parse(last) >= from);
  });

  route('GET /api/monitoring/users/inactive', (c, sent) => {
    administrator(c, platform);
    return usersWho(sent, (last, from) => last !== undefined && Date.parse(last) < from);
  });

  route('GET /api/monitoring/users/neveractive', (c, sent) => {
    administrator(c, platform);
    return usersWho(sent, (last) => last === undefined);
  });

  route('GET /api/monitoring/users/live', (c) => {
    administrator(c, platform);
    return liveUsers();
  });
};
