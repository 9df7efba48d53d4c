import type { CallRecord, RecordedMember } from './table.ts';

type Times = Pick<CallRecord, 'startedAt' | 'endedAt'> & { members: Pick<RecordedMember, 'visits'>[] };

/** Milliseconds between start and end in which nobody was in the call: scheduled ones are left and entered again. */
export function emptyTimeOf({ endedAt = Infinity, members }: Times): number {
  const visits = members.flatMap((member) => member.visits).toSorted((one, other) => one.came - other.came);
  let empty = 0;
  let lastWent = visits[0]?.came ?? 0;
  for (const { came, went = Infinity } of visits) {
    empty += Math.max(0, Math.min(came, endedAt) - lastWent);
    lastWent = Math.max(lastWent, went);
  }
  return empty;
}

/** How long somebody was in a call that has ended. */
export const lengthOf = (call: Times & { endedAt: number }): number =>
  Math.max(0, call.endedAt - call.startedAt - emptyTimeOf(call));
