import type { UsageSample } from '../../../src/protocol/usage.ts';
import type { CallRecord } from './table.ts';

interface Moment {
  time: number;
  call?: string;
  /** Who came into the call, or with -1 left it. Without a call, one was missed. */
  change: 1 | -1 | 0;
}

/** How much was going on, each time that somebody came into a call, left one or missed one. */
export function usageOf(
  calls: Pick<CallRecord, '_id' | 'members' | 'aliveAt'>[],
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
  for (const { date } of missed) moments.push({ time: Date.parse(date), change: 0 });
  // Who leaves at the moment that another comes was not there together with them.
  moments.sort((one, other) => one.time - other.time || one.change - other.change);

  const inCall = new Map<string, number>();
  let amountOfUsers = 0;
  return moments.map(({ time, call, change }) => {
    amountOfUsers += change;
    if (call) {
      const members = (inCall.get(call) ?? 0) + change;
      if (members > 0) inCall.set(call, members);
      else inCall.delete(call);
    }
    const isMissed = call === undefined;
    return {
      date: new Date(time).toISOString(),
      amountOfUsers,
      active: inCall.size,
      missed: isMissed,
      amountOfMissed: isMissed ? 1 : 0,
    };
  });
}
