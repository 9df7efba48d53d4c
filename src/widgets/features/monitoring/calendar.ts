import type { CalendarUnit } from '../../../protocol/monitoring.ts';

/** Weeks begin on Monday. */
export function startOf(unit: CalendarUnit, date: Date): Date {
  const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()];
  switch (unit) {
    case 'days':
      return new Date(year, month, day);
    case 'weeks':
      return new Date(year, month, day - ((date.getDay() + 6) % 7));
    case 'months':
      return new Date(year, month);
    case 'quarters':
      return new Date(year, month - (month % 3));
    case 'years':
      return new Date(year, 0);
  }
}

const MONTHS = { months: 1, quarters: 3, years: 12 };

/** Adds to a date, at the same time of day. A month that is too short ends earlier. */
export function add(unit: CalendarUnit, date: Date, count: number): Date {
  const moved = new Date(date);
  if (unit === 'days' || unit === 'weeks') {
    moved.setDate(date.getDate() + count * (unit === 'weeks' ? 7 : 1));
    return moved;
  }
  const month = date.getMonth() + count * MONTHS[unit];
  const lastDay = new Date(date.getFullYear(), month + 1, 0).getDate();
  moved.setMonth(month, Math.min(date.getDate(), lastDay));
  return moved;
}

/** Where the next unit begins. Some countries change their clocks at midnight: that day begins at one o'clock. */
export const startOfNext = (unit: CalendarUnit, date: Date): Date =>
  startOf(unit, add(unit, startOf(unit, date), 1));

/** The last millisecond of the day, month or year in which the date lies. */
export const endOf = (unit: CalendarUnit, date: Date): Date =>
  new Date(startOfNext(unit, date).getTime() - 1);

const DAY = 86_400_000;

const dayNumber = (date: Date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / DAY;

/** Counts the days from one calendar day to the other, however long the days between them are. */
export const daysBetween = (from: Date, to: Date): number => dayNumber(to) - dayNumber(from);

/** The first week of a year is the one with its first Thursday. */
export function weekNumber(date: Date): number {
  const thursday = add('days', startOf('weeks', date), 3);
  return 1 + Math.floor(daysBetween(startOf('years', thursday), thursday) / 7);
}

const YEAR_MONTH_DAY = /[12]\d{3}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])/;

/** A date out of an answer. Other texts are no dates, also those that the browser would read as one. */
export function readDate(value: unknown): Date | undefined {
  if (typeof value !== 'string' || !YEAR_MONTH_DAY.test(value)) return undefined;
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? undefined : date;
}

const two = (value: number) => String(Math.floor(Math.abs(value))).padStart(2, '0');

/** Writes a date with its offset: "2026-11-19T00:00:00+01:00". */
export function writeLocalDate(date: Date): string {
  const offset = -date.getTimezoneOffset();
  const day = [date.getFullYear(), two(date.getMonth() + 1), two(date.getDate())].join('-');
  const time = [date.getHours(), date.getMinutes(), date.getSeconds()].map(two).join(':');
  return `${day}T${time}${offset < 0 ? '-' : '+'}${two(offset / 60)}:${two(offset % 60)}`;
}

/** The chosen period; without one the last `monthAmount` months, today included. */
export const getDateFilter = (start: Date | null, end: Date | null, monthAmount = 1) => ({
  calculatedStartDate: start ?? startOf('days', add('months', new Date(), -monthAmount)),
  calculatedEndDate: end ?? endOf('days', new Date()),
  monthAmount,
});
