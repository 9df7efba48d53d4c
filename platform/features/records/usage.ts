import type { UsageSample } from '../../../src/protocol/usage.ts';
import type { CallRecord } from './table.ts';

interface Moment {
  time: number;
  call?: string;
  /** 1 when somebody came into the call, -1 when somebody left it. */
  change: 1 | -1 | 0;
  isMissed?: boolean;
}

/** How much was going on, each time that somebody came into a call, left one or missed one. */
export function usageOf(
  calls: Pick<CallRecord, '_id' | 'members'>[],
  missed: { date: string }[],
): UsageSample[] {
  const moments = calls.flatMap(({ _id: call, members }) =>
    members.flatMap(({ visits }) =>
      visits.flatMap(({ came, went }): Moment[] => [
        { time: came, call, change: 1 },
        ...(went === undefined ? [] : [{ time: went, call, change: -1 } as const]),
      ]),
    ),
  );
  for (const { date } of missed) {
    const time = Date.parse(date);
    // A value holds until the next one: a missed call lasts a second, not until somebody calls again.
    moments.push({ time, change: 0, isMissed: true }, { time: time + 1000, change: 0 });
  }
  // Somebody who leaves at the moment when another comes was not there together with them.
  moments.sort((one, other) => one.time - other.time || one.change - other.change);

  const inCall = new Map<string, number>();
  let amountOfUsers = 0;
  return moments.map(({ time, call, change, isMissed = false }) => {
    amountOfUsers += change;
    if (call) {
      const members = (inCall.get(call) ?? 0) + change;
      if (members > 0) inCall.set(call, members);
      else inCall.delete(call);
    }
    return {
      date: new Date(time).toISOString(),
      amountOfUsers,
      active: inCall.size,
      missed: isMissed,
      amountOfMissed: isMissed ? 1 : 0,
    };
  });
}
