import type { Label } from 'document-texts';

import type { Cell } from '../../core/documents/csv.ts';
import type { Labels } from '../../core/documents/labels.ts';
import type { PdfBlock } from '../../core/documents/pdfBlocks.ts';
import { lengthOf } from './emptyTime.ts';
import type { CallRecord, RecordedMessage } from './table.ts';

/** A call with what is kept beside its record. */
export interface Report {
  record: CallRecord;
  /** The names of those that it is shared with. */
  teams: string[];
  chat: RecordedMessage[];
}

const iso = (time?: number) => (time ? new Date(time).toISOString() : '');

function durationOf(record: CallRecord) {
  const { endedAt } = record;
  if (!endedAt) return '';
  const seconds = Math.floor(lengthOf({ ...record, endedAt }) / 1000);
  const parts = [seconds / 3600, (seconds / 60) % 60, seconds % 60];
  return parts.map((part) => String(Math.floor(part)).padStart(2, '0')).join(':');
}

type Detail = [label: Label, value: (report: Report, t: Labels['t'], writeTime: typeof iso) => string];

const DETAILS: Detail[] = [
  ['feature.title.conference', ({ record }) => record._id],
  ['dialog.callhistory.text.shortDescription', ({ record }) => record.short_description],
  [
    'dialog.callhistory.tab.information.text.startDate',
    ({ record }, _, writeTime) => writeTime(record.startedAt),
  ],
  [
    'dialog.callhistory.tab.information.text.endDate',
    ({ record }, _, writeTime) => writeTime(record.endedAt),
  ],
  ['dialog.callhistory.tab.information.text.duration', ({ record }) => durationOf(record)],
  ['dialog.callhistory.text.owner', ({ record: { owner } }) => `${owner.name} (${owner.email})`],
  ['dialog.callhistory.tab.information.text.location', ({ record }) => record.location],
  ['dialog.callhistory.tab.information.text.description', ({ record }) => record.long_description],
  ['dialog.callhistory.tab.information.text.tags', ({ record }) => record.tags.join(', ')],
  [
    'dialog.callhistory.text.solved',
    ({ record }, t) => t[record.completed ? 'pdfExport.table.yes' : 'pdfExport.table.no'],
  ],
  ['dialog.callhistory.text.sharedForTeam', ({ teams }) => teams.join(', ')],
];

/** A line a call. */
export const csvRowsOf = (reports: Report[], { t }: Labels): Cell[][] => [
  [
    t['dialog.callhistory.text.title'],
    ...DETAILS.map(([label]) => t[label]),
    t['dialog.callhistory.tab.text.participants'],
    t['directive.chat.messages'],
  ],
  ...reports.map((report) => [
    report.record.title,
    ...DETAILS.map(([, value]) => value(report, t, iso)),
    report.record.members.map(({ name, id }) => `${name} (${id})`).join(', '),
    report.chat.length,
  ]),
];

export const titleOf = ({ title, startedAt }: CallRecord, { t, writeDay }: Labels) =>
  title || t['dialog.callhistory.text.titlePlaceholder'].replace('{{date}}', writeDay(new Date(startedAt)));

/** `pictures` are those that can be shown, out of `pictureCount`. */
export function pdfBlocksOf(
  report: Report,
  pictures: Buffer[],
  pictureCount: number,
  labels: Labels,
): PdfBlock[] {
  const { record, chat } = report;
  const { t, locale } = labels;
  /** Writes a time by the clock of the machine that runs the platform, which the zone's name tells. */
  const moment = (time?: number) =>
    time ? new Date(time).toLocaleString(locale, { dateStyle: 'medium', timeStyle: 'long' }) : '';
  const timeOf = (time: number | string) =>
    new Date(time).toLocaleTimeString(locale, { timeStyle: 'medium' });

  const details = DETAILS.map(([label, value]): [string, string] => [t[label], value(report, t, moment)]);
  const members = record.members.map(({ name, id, visits }) => [
    name,
    id,
    visits.map(({ came, went }) => `${timeOf(came)} – ${went ? timeOf(went) : ''}`).join('\n'),
  ]);
  const messages = chat.map(({ date, from, chatMessage }) => [timeOf(date), from, chatMessage]);

  const name = t['pdfExport.field.name'];
  const [start, end] = [
    t['dialog.callhistory.tab.information.text.startDate'],
    t['dialog.callhistory.tab.information.text.endDate'],
  ];
  const blocks: PdfBlock[] = [
    { heading: titleOf(record, labels) },
    { lines: details.filter(([, value]) => value) },
    { subheading: t['dialog.callhistory.tab.text.participants'] },
    { table: { head: [name, '', `${start} – ${end}`], widths: [3, 4, 3], rows: members } },
  ];
  if (messages.length > 0) {
    const head = ['', name, t['directive.chat.messages']];
    blocks.push(
      { subheading: t['dialog.callhistory.tab.text.chat'] },
      { table: { head, widths: [1, 2, 5], rows: messages } },
    );
  }
  if (pictureCount > 0) {
    blocks.push({ subheading: t['dialog.callhistory.tab.media.text.images'] }, { pictures });
  }
  if (pictureCount > pictures.length) blocks.push({ text: `+ ${pictureCount - pictures.length}` });
  return blocks;
}
