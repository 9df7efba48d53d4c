import { readDate } from '../callHistory/callEntry.ts';

/** "2024-04-05 14:30" by this device's clock, so that dates sort by their texts; nothing for what is none. */
export function minuteOf(value: unknown): string {
  const date = readDate(value);
  if (!date) return '';
  const here = new Date(date.getTime() - date.getTimezoneOffset() * 60_000);
  return here.toISOString().slice(0, 16).replace('T', ' ');
}
