import type { OnlineStatus } from '../../../src/protocol/contacts.ts';
import type { UserRecord } from '../../../src/protocol/user.ts';
import { exceededWorkingHours, isAway, isForwardingCalls } from '../../../src/shared/rules/availability.ts';

/** How somebody can be reached now. `online` says whether one of their clients is there. */
export const onlineStatusOf = (
  { availability, pushInfo = [] }: Pick<UserRecord, 'availability' | 'pushInfo'>,
  online: boolean,
): OnlineStatus => ({
  online,
  hasPush: pushInfo.length > 0,
  activeInApp: online,
  isForwardingCalls: isForwardingCalls(availability),
  isPresent: !exceededWorkingHours(availability),
  isAway: isAway(availability),
});
