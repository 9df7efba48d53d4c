import type { ScheduledCall } from '../../../protocol/sessions.ts';
import { writeDay, writeTime } from '../../../shared/dates.ts';

/** The description without the empty paragraphs that the editor leaves. */
export const descriptionOf = (call: Pick<ScheduledCall, 'long_description_html'>) =>
  call.long_description_html?.replaceAll('<p><br></p>', '') ?? '';

/** "05.04.2024 14:30 - 15:00", in the order and with the clock of the language. */
export function writeCallDate(
  call: Pick<ScheduledCall, 'startDate' | 'targetEndDate'>,
  language: string,
): string {
  const start = new Date(call.startDate);
  const day = writeDay(start, language);
  if (!day) return '';
  const until = call.targetEndDate && writeTime(new Date(call.targetEndDate), language);
  return `${day} ${writeTime(start, language)}${until ? ` - ${until}` : ''}`;
}
