import { writeDotted } from '../../../shared/dates.ts';
import type { Texts } from '../../core/texts/texts.ts';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const WEEKDAYS = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'] as const;

const two = (number: number) => String(number).padStart(2, '0');
const clock = (date: Date) => `${two(date.getHours())}:${two(date.getMinutes())}`;
const isSameDay = (one: Date, other: Date) => one.toDateString() === other.toDateString();

/** "05.03.2024 14:07:59" */
export const exactTime = (date: Date) => `${writeDotted(date)}:${two(date.getSeconds())}`;

/** The time under a message: "14:07" today, else "5.03.2024 14:07". */
export const messageTime = (date: Date, now = new Date()) =>
  isSameDay(date, now) ? clock(date) : writeDotted(date).replace(/^0/, '');

/** The time in the list of chats, where the recent past has words. Weeks begin on Sunday. */
export function listTime(date: Date, t: Texts['t'], now = new Date()): string {
  const age = now.getTime() - date.getTime();
  const sunday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - now.getDay());
  if (age >= 0 && age < MINUTE) return t('general.label.date.now');
  if (isSameDay(date, now) || age < 0) return messageTime(date, now);
  if (age < DAY) return t('general.label.date.yesterday');
  return date >= sunday ? t(`general.label.weekday.${WEEKDAYS[date.getDay()]!}`) : messageTime(date, now);
}

/** "01:05"; a time that isn't known reads "00:00". */
export function minutesAndSeconds(seconds: number): string {
  const whole = Number.isFinite(seconds) ? Math.max(0, Math.round(seconds)) : 0;
  return `${two(Math.floor(whole / 60))}:${two(whole % 60)}`;
}
