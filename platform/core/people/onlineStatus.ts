import type { OnlineStatus } from '../../../src/protocol/contacts.ts';
import type { UserRecord } from '../../../src/protocol/user.ts';
import { exceededWorkingHours, isAway } from '../../../src/shared/rules/availability.ts';
import type { StoredUser } from '../records.ts';

type Find = (id: string) => StoredUser | undefined;

/** Administrators, accounts of programs and deactivated people can't be called. */
const takesNoCalls = ({ role, inactiveSince }: Partial<StoredUser>) =>
  role === 'admin' || role === 'api-user' || inactiveSince !== undefined;

/**
 * The colleague who takes somebody's calls. If that colleague can take none any more, the calls ring as if they had
 * never been forwarded.
 */
export function forwardOf({ availability }: Pick<UserRecord, 'availability'>, find: Find) {
  const colleague = find(availability?.absence?.calls_forward_to ?? '');
  return colleague && takesNoCalls(colleague) ? undefined : colleague;
}

interface Situation {
  /** One of their clients is there. */
  isConnected: boolean;
  find: Find;
  now?: Date;
}

/** Whether somebody can be called now, and where the call leads. */
export function reachNow(person: Partial<StoredUser>, { isConnected, find, now = new Date() }: Situation) {
  const { availability, pushInfo = [] } = person;
  const isCallable = !takesNoCalls(person);
  const online = isCallable && isConnected;
  const status = {
    online,
    hasPush: isCallable && pushInfo.length > 0,
    activeInApp: online,
    isForwardingCalls: isCallable && forwardOf({ availability }, find) !== undefined,
    isPresent: !exceededWorkingHours(availability, now),
    isAway: isAway(availability, now),
  };
  return { ...status, way: wayOf(status, isCallable) } satisfies OnlineStatus;
}

function wayOf(status: OnlineStatus, isCallable: boolean): NonNullable<OnlineStatus['way']> {
  const { online, hasPush, isForwardingCalls, isPresent, isAway } = status;
  if (!isCallable) return 'USERNOTPRESENT';
  if (isForwardingCalls) return 'forward';
  if (isAway) return 'USERABSENCE';
  return isPresent && (online || hasPush) ? 'present' : 'USERNOTPRESENT';
}
