import { localeOf } from './texts.ts';

/** English, too, names the day first and counts 24 hours, as the date fields do. */
const formatOf = (language: string, timeStyle?: 'short') =>
  new Intl.DateTimeFormat(language === 'en' ? 'en-GB' : localeOf(language), { dateStyle: 'long', timeStyle });

/** "5 April 2024" */
export const writeDate = (date: Date, language: string) =>
  isDate(date) ? formatOf(language).format(date) : '';

/** "5 April 2024 at 14:30"; with an end, what both have in common is said once. */
export function writeDateAndTime(date: Date, language: string, end?: Date): string {
  if (!isDate(date)) return '';
  const format = formatOf(language, 'short');
  return end && isDate(end) ? format.formatRange(date, end) : format.format(date);
}

/** The formats throw at a date that was made from nonsense. */
const isDate = (date: Date) => !Number.isNaN(date.getTime());
