/*
 * Picks calls from the stored records and works out the monitoring numbers. `callsIn` comes first:
 * it narrows the records to ended calls, the type which the functions for durations, statistics
 * and list rows demand. The functions keep no state and leave the records as they are.
 */
import type { DashboardSummary, SessionStatistics } from '../../../src/protocol/monitoring.ts';
import { lengthOf } from '../records/emptyTime.ts';
import type { CallRecord } from '../records/table.ts';

export type EndedCall = CallRecord & { endedAt: number };

export const hasEnded = (call: CallRecord): call is EndedCall => call.endedAt !== undefined;

export interface Period {
  /**
   * Milliseconds, like the start of a call. Both ends belong to the period.
   */
  from: number;
  to: number;
  /** Lists of teams. A call fits when it has a team of each list. */
  teams: string[][];
}

/**
 * With the lists [a] and [b, c], the teams a and c fit, but b and c don't, as the first list finds
 * nothing. No lists let everything pass, while an empty list among them lets nothing pass.
 */
export const fitsTeams = (own: readonly string[], { teams }: Pick<Period, 'teams'>) =>
  teams.every((filter) => filter.some((id) => own.includes(id)));

/** The calls that began in the period and have ended, the oldest first. They belong to the teams that met in them. */
export function callsIn(calls: CallRecord[], period: Period): EndedCall[] {
  return calls
    .filter(hasEnded)
    .filter(({ startedAt }) => startedAt >= period.from && startedAt <= period.to)
    .filter(({ members }) =>
      fitsTeams(
        members.flatMap(({ teams = [] }) => teams),
        period,
      ),
    )
    .toSorted((one, other) => one.startedAt - other.startedAt);
}

type Durations = Pick<DashboardSummary, 'totalCallDuration' | 'avgCallDuration' | 'numberOfCalls'>;

export function durationsOf(calls: EndedCall[]): Durations {
  // Rounding waits until the end: two calls of 1.4 seconds give a total of 3 and an average of 1.
  const seconds = calls.reduce((sum, call) => sum + lengthOf(call) / 1000, 0);
  return {
    totalCallDuration: Math.round(seconds),
    avgCallDuration: calls.length > 0 ? Math.round(seconds / calls.length) : 0,
    numberOfCalls: calls.length,
  };
}

const count = <Entry>(list: Entry[], counts: (entry: Entry) => boolean) => list.filter(counts).length;

export function statisticsOf(calls: EndedCall[]): SessionStatistics {
  // Whoever took part in two calls counts twice here.
  const members = calls.flatMap((call) => call.members);
  const planned = count(calls, ({ isScheduled }) => isScheduled);
  const registered = count(members, ({ user }) => user !== undefined);
  // Both bounds are included. The groups must not overlap: ten members count under `sixToTen`, so
  // the last group begins at 11.
  const withMembers = (from: number, to = from) =>
    count(calls, ({ members: { length } }) => length >= from && length <= to);
  return {
    ...durationsOf(calls),
    callTypes: { regular: calls.length - planned, planned },
    participantTypes: { registered, anonymous: members.length - registered },
    numberOfParticipantsData: {
      zero: withMembers(0),
      one: withMembers(1),
      two: withMembers(2),
      threeToFive: withMembers(3, 5),
      sixToTen: withMembers(6, 10),
      tenOrMore: withMembers(11, Infinity),
    },
  };
}

export const listed = ({ startedAt, endedAt, members }: EndedCall) => ({
  startDate: new Date(startedAt).toISOString(),
  endDate: new Date(endedAt).toISOString(),
  numberOfParticipants: members.length,
});
