import type { AvailabilityRecord } from '../../protocol/availability.ts';

type Availability = Partial<AvailabilityRecord> | undefined;

/** An absence counts from its start on, until its end if it has one. */
export function isAway(availability: Availability, now = new Date()): boolean {
  const { from, until } = availability?.absence ?? {};
  if (!from || new Date(from) > now) return false;
  return !until || now <= new Date(until);
}

export const isForwardingCalls = (availability: Availability): boolean =>
  Boolean(availability?.absence?.calls_forward_to);

const minuteOfDay = (date: Date) => date.getHours() * 60 + date.getMinutes();

/** True on free days, and before and after work. */
export function exceededWorkingHours(availability: Availability, now = new Date()): boolean {
  const { weekdays, from, until } = availability?.presence ?? {};
  if (!weekdays) return false;
  const today = (now.getDay() + 6) % 7;
  const worksToday = weekdays[today] === '1';
  if (!from || !until) return !worksToday;

  const minute = minuteOfDay(now);
  const start = minuteOfDay(new Date(from));
  const end = minuteOfDay(new Date(until));
  if (start <= end) return !worksToday || minute < start || minute > end;
  // A night shift belongs to the day on which it began.
  const workedYesterday = weekdays[(today + 6) % 7] === '1';
  return !((worksToday && minute >= start) || (workedYesterday && minute <= end));
}
