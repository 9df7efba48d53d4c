import type { ContactRecord, OnlineStatus } from '../../protocol/contacts.ts';
import { exceededWorkingHours, isAway } from '../../shared/rules/availability.ts';
import { serverNow } from '../../shared/serverClock.ts';
import type { Status } from './StatusMark.tsx';

const HOUR = 60 * 60 * 1000;

interface Known extends Pick<ContactRecord, 'availability'> {
  onlineStatus?: Partial<OnlineStatus>;
}

/** Whether somebody can be called now, and what their mark shows. */
export function reachOf({ availability, onlineStatus = {} }: Known, now = new Date(serverNow())) {
  const { way, online = false, hasPush = false, isForwardingCalls = false } = onlineStatus;
  // A server that names the way counts as it's done here, so screens can follow the clock. It counts hours without a zone
  // by its own.
  const isByClock = way !== undefined && availability?.presence?.timeZone !== null;
  const isPresent =
    (isByClock ? undefined : onlineStatus.isPresent) ?? !exceededWorkingHours(availability, now);
  const isGone = (way ? undefined : onlineStatus.isAway) ?? isAway(availability, now);
  const canRing = online || hasPush;

  const back = new Date(availability?.absence?.until || 0);
  const isLong = !availability || back.getTime() - now.getTime() > HOUR;

  let status: Status = isPresent && canRing ? 'online' : 'offline';
  if (isPresent && isGone) status = isLong ? 'longaway' : 'away';
  return {
    online,
    isPresent,
    isAway: isGone,
    // Who is away can be called all the same: the caller then reads that they are.
    isAbleToCall: isPresent && (canRing || isForwardingCalls),
    status,
  };
}
