import type { Absence, AvailabilityRecord, Presence } from '../../../protocol/availability.ts';
import { isAway } from '../../../shared/rules/availability.ts';
import { serverNow } from '../../../shared/serverClock.ts';

const MINUTE = 60 * 1000;

/** The weekdays in the order of the characters in which the server keeps the working days. */
export const weekdaysEnum = [
  'MONDAY',
  'TUESDAY',
  'WEDNESDAY',
  'THURSDAY',
  'FRIDAY',
  'SATURDAY',
  'SUNDAY',
] as const;

export type Weekday = (typeof weekdaysEnum)[number];

export const presenceDefaults = (): Presence => ({
  weekdays: '1111111',
  from: null,
  until: null,
  timeZone: null,
});

export const absenceDefaults = (): Absence => ({
  calls_forward_to: null,
  from: null,
  until: null,
  message: '',
});

export const decodeWeekdays = (text = ''): Weekday[] => weekdaysEnum.filter((_, day) => text[day] === '1');

export const encodeWeekdays = (days: readonly Weekday[]): string =>
  weekdaysEnum.map((day) => (days.includes(day) ? '1' : '0')).join('');

/** How long somebody is away from now on. */
export const awayOptions = ['indefinitely', '60minutes', '30minutes', 'today', 'ownDate'] as const;

export type AwayOption = (typeof awayOptions)[number];

export interface AwayChoice {
  option: AwayOption | '';
  /** When a running absence began and ends. */
  from: Date | null;
  until: Date | null;
}

/** Midnight at the end of the day. */
const endOfDay = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate() + 1);

/** The choice that a running absence came from; none when the person is there. */
export function choiceOf(
  availability: Partial<AvailabilityRecord> | undefined,
  now = new Date(serverNow()),
): AwayChoice {
  const { absence } = availability ?? {};
  if (!absence?.from || !isAway(availability, now)) return { option: '', from: null, until: null };
  const from = new Date(absence.from);
  if (!absence.until) return { option: 'indefinitely', from, until: null };
  const until = new Date(absence.until);
  const minutes = Math.round((until.getTime() - from.getTime()) / MINUTE);
  const lengths: Record<number, AwayOption> = { 60: '60minutes', 30: '30minutes' };
  const isToday = until.getTime() === endOfDay(from).getTime();
  return { option: isToday ? 'today' : (lengths[minutes] ?? 'ownDate'), from, until };
}

const endOf: Record<AwayOption, (now: Date, chosen: Date | null) => Date | null> = {
  indefinitely: () => null,
  '60minutes': (now) => new Date(now.getTime() + 60 * MINUTE),
  '30minutes': (now) => new Date(now.getTime() + 30 * MINUTE),
  today: endOfDay,
  ownDate: (_, chosen) => chosen,
};

/** The absence to save for a choice. Without one everything stays, and calls are forwarded as before. */
export function absenceOf(
  { option, until }: Pick<AwayChoice, 'option' | 'until'>,
  availability: Partial<AvailabilityRecord> | undefined,
  now = new Date(serverNow()),
): Absence | null {
  const stored = availability?.absence ?? null;
  if (option === '') return stored;
  return {
    calls_forward_to: stored?.calls_forward_to ?? null,
    from: now.toISOString(),
    until: endOf[option](now, until)?.toISOString() ?? '',
    message: (isAway(availability, now) && stored?.message) || '',
  };
}
