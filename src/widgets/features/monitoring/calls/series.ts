import type { ListedSession } from '../../../../protocol/monitoring.ts';
import { write } from '../../../../shared/dates.ts';
import { dateLocaleOf } from '../../../../shared/texts/texts.ts';
import { daysBetween, endOf, readDate, startOf, startOfNext, weekNumber } from '../calendar.ts';

export const INTERVALS = {
  HOURLY: { indexBy: 'hour', unit: 'days' },
  DAILY: { indexBy: 'day', unit: 'days' },
  WEEKLY: { indexBy: 'week', unit: 'weeks' },
  MONTHLY: { indexBy: 'month', unit: 'months' },
  YEARLY: { indexBy: 'year', unit: 'years' },
} as const;

export type Interval = keyof typeof INTERVALS;

export interface Period {
  startDate: Date;
  endDate: Date;
}

export interface Bucket extends Period {
  label: string;
  value: number;
}

/** A number that belongs to a moment. */
interface Point {
  date: Date;
  value: number;
}

/** A chart's way to come from its points to the value of a bar. */
export type Merge = (before: number, value: number) => number;

/** 400 years in days and in months. */
const [DAYS, MONTHS] = [146_097, 4800];

/** The intervals that divide a period well, the finest first; it opens with that. */
export function intervalsFor({ startDate, endDate }: Period): Interval[] {
  const days = daysBetween(startDate, endDate);
  const allMonths = Math.floor((days * MONTHS) / DAYS);
  const rest = days - Math.ceil((allMonths * DAYS) / MONTHS);
  const years = Math.floor(allMonths / 12);
  const months = allMonths % 12;
  if (years > 0) return ['YEARLY'];
  if (months > 6) return ['MONTHLY'];
  if (months > 0) return ['WEEKLY', 'MONTHLY'];
  if (rest === 0) return ['HOURLY'];
  return rest >= 13 ? ['DAILY', 'WEEKLY'] : ['DAILY'];
}

const LABELS: Record<Exclude<Interval, 'HOURLY'>, (date: Date, language: string) => string> = {
  DAILY: (date) => `${date.getDate()}.`,
  WEEKLY: (date) => String(weekNumber(date)),
  MONTHLY: (date, language) =>
    write(date, dateLocaleOf(language), { month: 'short', year: language === 'en' ? '2-digit' : 'numeric' }),
  YEARLY: (date) => String(date.getFullYear()),
};

function hoursOf(day: Date, points: readonly Point[], merge: Merge): Bucket[] {
  const { startDate, endDate } = { startDate: startOf('days', day), endDate: endOf('days', day) };
  const hours = Array.from({ length: 24 }, (_, hour) => ({
    startDate,
    endDate,
    label: String(hour),
    value: 0,
  }));
  for (const { date, value } of points) {
    const hour = hours[date.getHours()]!;
    if (date >= startDate && date <= endDate) hour.value = merge(hour.value, value);
  }
  return hours;
}

/** One bar for each hour of the first day, or for each day, week, month or year that the period touches. */
export function seriesOf(
  interval: Interval,
  { startDate, endDate }: Period,
  points: readonly Point[],
  merge: Merge,
  language = 'en',
): Bucket[] {
  if (interval === 'HOURLY') return hoursOf(startDate, points, merge);
  const { unit } = INTERVALS[interval];
  const buckets = new Map<number, Bucket>();
  for (let from = startOf(unit, startDate); from <= endDate; from = startOfNext(unit, from)) {
    const label = LABELS[interval](from, language);
    buckets.set(from.getTime(), { startDate: from, endDate: endOf(unit, from), label, value: 0 });
  }
  for (const { date, value } of points) {
    const bucket = buckets.get(startOf(unit, date).getTime());
    if (bucket) bucket.value = merge(bucket.value, value);
  }
  return [...buckets.values()];
}

/** Each session counts where it began. */
export const startsOf = (sessions: readonly ListedSession[]): Point[] =>
  sessions.flatMap(({ startDate }) => {
    const date = readDate(startDate);
    return date ? [{ date, value: 1 }] : [];
  });

/** The most sessions that ran at the same time, for each day on which one did. */
export function peaksOf(sessions: readonly ListedSession[]): Point[] {
  const changes: { second: number; change: 1 | -1 }[] = [];
  for (const session of sessions) {
    const [start, end] = [readDate(session.startDate), readDate(session.endDate)];
    if (!start || !end || end < start) continue;
    const from = Math.floor(start.getTime() / 1000);
    const to = Math.max(from + 1, Math.floor(end.getTime() / 1000));
    changes.push({ second: from, change: 1 }, { second: to, change: -1 });
  }
  // A call that ends as another begins did not run together with it.
  changes.sort((one, other) => one.second - other.second || one.change - other.change);

  const peaks = new Map<number, number>();
  const raise = (day: Date, running: number) =>
    peaks.set(day.getTime(), Math.max(running, peaks.get(day.getTime()) ?? 0));
  let running = 0;
  let midnight = new Date(NaN);
  for (const { second, change } of changes) {
    const date = new Date(second * 1000);
    // What ran over midnight runs on each day that begins before the next change.
    if (running > 0)
      for (; midnight < date; midnight = startOfNext('days', midnight)) raise(midnight, running);
    running += change;
    if (change > 0) raise(startOf('days', date), running);
    midnight = startOfNext('days', date);
  }
  return [...peaks].map(([time, value]) => ({ date: new Date(time), value }));
}
