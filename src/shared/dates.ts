import { localeOf } from './texts.ts';

const write = (date: Date, locale: string, options: Intl.DateTimeFormatOptions) =>
  Number.isNaN(date.getTime()) ? '' : date.toLocaleString(locale, options);

/** "5 April 2024": in words English, too, names the day first. */
export const writeDate = (date: Date, language: string) =>
  write(date, language === 'en' ? 'en-GB' : localeOf(language), { dateStyle: 'long' });

/** "14:30", or "02:30 PM" in English, as the date fields show it. */
export const writeTime = (date: Date, language: string) =>
  write(date, localeOf(language), { hour: '2-digit', minute: '2-digit' });
