import { writeSortable } from '../../../shared/dates.ts';
import { readDate } from '../callHistory/callEntry.ts';

/** "2024-04-05 14:30" by this device's clock; nothing for what is no date. */
export function minuteOf(value: unknown): string {
  const date = readDate(value);
  return date ? writeSortable(date) : '';
}
