import { dateLocaleOf } from './texts/texts.ts';

const write = (date: Date, locale: string, options: Intl.DateTimeFormatOptions) =>
  Number.isNaN(date.getTime()) ? '' : date.toLocaleString(locale, options);

export const dayLocaleOf = (language: string): string =>
  language === 'en' ? 'en-GB' : dateLocaleOf(language);

/** "5 April 2024": in words English, too, names the day first. */
export const writeDate = (date: Date, language: string) =>
  write(date, dayLocaleOf(language), { dateStyle: 'long' });

/** "Fri, 5 Apr 2024". */
export const writeWeekday = (date: Date, language: string) =>
  write(date, dayLocaleOf(language), { weekday: 'short', month: 'short', day: 'numeric', year: 'numeric' });

/** "14:30", or "02:30 PM" in English, as the date fields show it. */
export const writeTime = (date: Date, language: string) =>
  write(date, dateLocaleOf(language), { hour: '2-digit', minute: '2-digit' });

const DAY = { day: '2-digit', month: '2-digit', year: 'numeric' } as const;
const NUMBERS = { ...DAY, hour: '2-digit', minute: '2-digit' } as const;

/** "05.04.2024" in every language. */
export const writeDottedDay = (date: Date) => write(date, 'de', DAY);

/** "05.04.2024 14:30" in every language. */
export const writeDotted = (date: Date) => write(date, 'de', NUMBERS).replace(',', '');

/** "2024-04-05 14:30" in every language: such texts sort by their time. */
export const writeSortable = (date: Date) => write(date, 'sv', NUMBERS);
