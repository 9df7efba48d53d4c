import type { AvailabilityRecord } from '../../protocol/availability.ts';
import { serverNow } from '../serverClock.ts';
import { knownZone } from '../timeZones.ts';

type Availability = Partial<AvailabilityRecord> | undefined;

/** Administrators and accounts of programs can't be called. */
export const takesCalls = (role?: string): boolean => role !== 'admin' && role !== 'api-user';

/** An absence counts from its start on, until its end if it has one. */
export function isAway(availability: Availability, now = new Date(serverNow())): boolean {
  const { from, until } = availability?.absence ?? {};
  if (!from || new Date(from) > now) return false;
  return !until || now <= new Date(until);
}

export const isForwardingCalls = (availability: Availability): boolean =>
  Boolean(availability?.absence?.calls_forward_to);

const WEEKDAYS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'];

/** One for each time zone, because each costs time to make, and lists ask for everybody. */
const clocks = new Map<string, Intl.DateTimeFormat>();

function clockIn(timeZone: string) {
  const clock =
    clocks.get(timeZone) ??
    new Intl.DateTimeFormat('en-US', {
      timeZone: knownZone(timeZone),
      weekday: 'short',
      hour: 'numeric',
      minute: 'numeric',
      hourCycle: 'h23',
    });
  clocks.set(timeZone, clock);
  return clock;
}

/** The weekday and the minute of the day where somebody works. */
function clockAt(date: Date, timeZone?: string | null) {
  const parts = clockIn(timeZone ?? '').formatToParts(date);
  const read = (name: string) => parts.find(({ type }) => type === name)?.value ?? '';
  return {
    day: WEEKDAYS.indexOf(read('weekday')),
    minute: Number(read('hour')) * 60 + Number(read('minute')),
  };
}

/** True on free days, and before and after work. */
export function exceededWorkingHours(availability: Availability, now = new Date(serverNow())): boolean {
  const { weekdays, from, until, timeZone } = availability?.presence ?? {};
  if (!weekdays) return false;
  const { day: today, minute } = clockAt(now, timeZone);
  const worksToday = weekdays[today] === '1';
  if (!from || !until) return !worksToday;

  const start = clockAt(new Date(from), timeZone).minute;
  const end = clockAt(new Date(until), timeZone).minute;
  if (start <= end) return !worksToday || minute < start || minute > end;
  // A night shift belongs to the day on which it began.
  const workedYesterday = weekdays[(today + 6) % 7] === '1';
  return !((worksToday && minute >= start) || (workedYesterday && minute <= end));
}
