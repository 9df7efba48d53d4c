import type { OnlineStatus } from '../../../src/protocol/contacts.ts';
import type { UserRecord } from '../../../src/protocol/user.ts';
import { exceededWorkingHours, isAway } from '../../../src/shared/rules/availability.ts';
import type { StoredUser } from '../records.ts';

type Find = (id: string) => StoredUser | undefined;

/** Administrators, accounts of programs and deactivated people can't be called. */
export const takesNoCalls = ({ role, inactiveSince }: Partial<StoredUser>) =>
  role === 'admin' || role === 'api-user' || inactiveSince !== undefined;

/**
 * The colleague who takes somebody's calls. If that colleague can take none any more, the calls ring as if they had
 * never been forwarded.
 */
export function forwardOf({ availability }: Pick<UserRecord, 'availability'>, find: Find) {
  const colleague = find(availability?.absence?.calls_forward_to ?? '');
  return colleague && takesNoCalls(colleague) ? undefined : colleague;
}

/** How somebody can be reached now. `isConnected` says whether one of their clients is there. */
export function onlineStatusOf(user: Partial<StoredUser>, isConnected: boolean, find: Find): OnlineStatus {
  const { availability, pushInfo = [] } = user;
  const online = isConnected && !takesNoCalls(user);
  return {
    online,
    hasPush: pushInfo.length > 0,
    activeInApp: online,
    isForwardingCalls: forwardOf({ availability }, find) !== undefined,
    isPresent: !exceededWorkingHours(availability),
    isAway: isAway(availability),
  };
}
