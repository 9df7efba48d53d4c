import { dateLocaleOf } from './texts/texts.ts';

/** The formats that were made. To make one takes as long as writing hundreds of dates with it. */
const formats = new Map<string, Intl.DateTimeFormat>();

const CLOCK = { hour: '2-digit', minute: '2-digit' } as const;

/** Writes a date with `options` that name its parts, but no time zone. */
export function write(date: Date, locale: string, options: Intl.DateTimeFormatOptions): string {
  if (Number.isNaN(date.getTime())) return '';
  const key = JSON.stringify([locale, options]);
  // A format keeps the time zone in which it was made, and phones travel: it takes the local time for UTC.
  const format = formats.get(key) ?? new Intl.DateTimeFormat(locale, { ...options, timeZone: 'UTC' });
  formats.set(key, format);
  return format.format(date.getTime() - date.getTimezoneOffset() * 60_000);
}

export const dayLocaleOf = (language: string): string =>
  language === 'en' ? 'en-GB' : dateLocaleOf(language);

/** "5 April 2024": in words English, too, names the day first. */
export const writeDate = (date: Date, language: string) =>
  write(date, dayLocaleOf(language), { dateStyle: 'long' });

/** A date that keeps its order beside a name that is written the other way. */
export const besideName = (date: string) => date && `\u2068${date}\u2069`;

/** "5 Apr 2024". */
export const writeShortDate = (date: Date, language: string) =>
  write(date, dayLocaleOf(language), { day: 'numeric', month: 'short', year: 'numeric' });

/** "5. Apr 2024" in English and German; no other order or point would make a date elsewhere. */
export function writePointedDate(date: Date, language: string): string {
  const isPointed = language === 'en' || language === 'de';
  if (!isPointed || Number.isNaN(date.getTime())) return writeShortDate(date, language);
  return `${date.getDate()}. ${write(date, language, { month: 'short' })} ${date.getFullYear()}`;
}

/** "5 Apr 2024 02:30 PM", with the seconds for those who must tell two moments apart. */
export const writeMoment = (date: Date, language: string, seconds?: { second: '2-digit' }) =>
  `${writeShortDate(date, language)} ${write(date, dateLocaleOf(language), { ...CLOCK, ...seconds })}`.trim();

/** "April 2024". */
export const writeMonth = (date: Date, language: string) =>
  write(date, dateLocaleOf(language), { month: 'long', year: 'numeric' });

/** "Fri, 5 Apr 2024". */
export const writeWeekday = (date: Date, language: string) =>
  write(date, dayLocaleOf(language), { weekday: 'short', month: 'short', day: 'numeric', year: 'numeric' });

/** "14:30", or "02:30 PM" in English, as the date fields show it. */
export const writeTime = (date: Date, language: string) => write(date, dateLocaleOf(language), CLOCK);

const DAY = { day: '2-digit', month: '2-digit', year: 'numeric' } as const;
const NUMBERS = { ...DAY, ...CLOCK } as const;

/** "05.04.2024", in the order of the language. */
export const writeDay = (date: Date, language: string) => write(date, dateLocaleOf(language), DAY);

/** "05.04.2024" in every language. */
export const writeDottedDay = (date: Date) => write(date, 'de', DAY);

/** "05.04.2024 14:30" in every language. */
export const writeDotted = (date: Date) => write(date, 'de', NUMBERS).replace(',', '');

/** "2024-04-05 14:30" in every language: such texts sort by their time. */
export const writeSortable = (date: Date) => write(date, 'sv', NUMBERS);
