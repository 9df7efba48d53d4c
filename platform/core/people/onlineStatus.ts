import type { OnlineStatus } from '../../../src/protocol/contacts.ts';
import type { UserRecord } from '../../../src/protocol/user.ts';
import { exceededWorkingHours, isAway, takesCalls } from '../../../src/shared/rules/availability.ts';
import type { StoredUser } from '../records.ts';

type Find = (id: string) => StoredUser | undefined;

const takesNoCalls = ({ role, inactiveSince }: Partial<StoredUser>) =>
  !takesCalls(role) || inactiveSince !== undefined;

/**
 * The colleague who takes somebody's calls. If that colleague can take none any more, the calls ring as if they had
 * never been forwarded.
 */
export function forwardOf({ availability }: Pick<UserRecord, 'availability'>, find: Find) {
  const colleague = find(availability?.absence?.calls_forward_to ?? '');
  return colleague && takesNoCalls(colleague) ? undefined : colleague;
}

export interface Situation {
  /** Whether they have a client there. */
  isOnline(user: Partial<StoredUser>): boolean;
  find: Find;
  /** Who wants to call. Nobody is led back to themselves. */
  caller?: string;
  now?: Date;
}

/** The colleague with whom a call to somebody rings now: the last who can be called of those to whom it's forwarded. */
export function takerOf(person: Partial<StoredUser>, situation: Situation) {
  if (takesNoCalls(person)) return undefined;
  const { find, caller } = situation;
  const passed = new Set([caller, person._id]);
  let taker: StoredUser | undefined;
  for (let next = forwardOf(person, find); next && !passed.has(next._id); next = forwardOf(next, find)) {
    passed.add(next._id);
    if (ownReach(next, situation).way === 'present') taker = next;
  }
  return taker;
}

/** Whether somebody can be called now, and where the call leads. */
export function reachNow(person: Partial<StoredUser>, situation: Situation): OnlineStatus {
  const own = ownReach(person, situation);
  const isForwardingCalls = takerOf(person, situation) !== undefined;
  return { ...own, isForwardingCalls, way: isForwardingCalls ? 'forward' : own.way };
}

/** The same, for a call that nobody takes in their place. */
export function ownReach(
  person: Partial<StoredUser>,
  { isOnline, now = new Date() }: Pick<Situation, 'isOnline' | 'now'>,
) {
  const { availability, pushInfo = [] } = person;
  const isCallable = !takesNoCalls(person);
  const online = isCallable && isOnline(person);
  const status = {
    online,
    hasPush: isCallable && pushInfo.length > 0,
    activeInApp: online,
    isPresent: !exceededWorkingHours(availability, now),
    isAway: isAway(availability, now),
  };
  const canRing = status.isPresent && (online || status.hasPush);
  const way = isCallable && status.isAway ? 'USERABSENCE' : canRing ? 'present' : 'USERNOTPRESENT';
  return { ...status, way } as const;
}
