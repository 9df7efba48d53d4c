import { localeOf } from './texts.ts';

/** English, too, names the day first and counts 24 hours, as the date fields do. */
const dateLocaleOf = (language: string) => (language === 'en' ? 'en-GB' : localeOf(language));

const write = (date: Date, language: string, options: Intl.DateTimeFormatOptions) =>
  Number.isNaN(date.getTime()) ? '' : date.toLocaleString(dateLocaleOf(language), options);

/** "5 April 2024" */
export const writeDate = (date: Date, language: string) => write(date, language, { dateStyle: 'long' });

/** "14:30" */
export const writeTime = (date: Date, language: string) =>
  write(date, language, { hour: '2-digit', minute: '2-digit' });
