import { dateLocaleOf } from './texts.ts';

const write = (date: Date, locale: string, options: Intl.DateTimeFormatOptions) =>
  Number.isNaN(date.getTime()) ? '' : date.toLocaleString(locale, options);

const dayLocaleOf = (language: string) => (language === 'en' ? 'en-GB' : dateLocaleOf(language));

/** "5 April 2024": in words English, too, names the day first. */
export const writeDate = (date: Date, language: string) =>
  write(date, dayLocaleOf(language), { dateStyle: 'long' });

/** "Fri, 5 Apr 2024". */
export const writeWeekday = (date: Date, language: string) =>
  write(date, dayLocaleOf(language), { weekday: 'short', month: 'short', day: 'numeric', year: 'numeric' });

/** "14:30", or "02:30 PM" in English, as the date fields show it. */
export const writeTime = (date: Date, language: string) =>
  write(date, dateLocaleOf(language), { hour: '2-digit', minute: '2-digit' });
