import type { Cell } from '../../core/documents/csv.ts';
import type { PdfBlock } from '../../core/documents/pdfBlocks.ts';
import type { CallRecord, RecordedMessage } from './table.ts';

/** A call with what is kept beside its record. */
export interface Report {
  record: CallRecord;
  /** The names of those that it is shared with. */
  teams: string[];
  chat: RecordedMessage[];
}

/** By the clock of the machine that runs the platform, which the zone's name tells. */
const MOMENT = new Intl.DateTimeFormat('en-GB', { dateStyle: 'medium', timeStyle: 'long' });
const TIME = new Intl.DateTimeFormat('en-GB', { timeStyle: 'medium' });
const DAY = new Intl.DateTimeFormat('en-GB', { dateStyle: 'long' });

const iso = (time?: number) => (time ? new Date(time).toISOString() : '');
const moment = (time?: number) => (time ? MOMENT.format(time) : '');

function durationOf({ startedAt, endedAt }: CallRecord) {
  if (!endedAt) return '';
  const seconds = Math.max(0, Math.floor((endedAt - startedAt) / 1000));
  const parts = [seconds / 3600, (seconds / 60) % 60, seconds % 60];
  return parts.map((part) => String(Math.floor(part)).padStart(2, '0')).join(':');
}

type Detail = [label: string, value: (report: Report, writeTime: typeof iso) => string];

const DETAILS: Detail[] = [
  ['Call', ({ record }) => record._id],
  ['Short description', ({ record }) => record.short_description],
  ['Start', ({ record }, writeTime) => writeTime(record.startedAt)],
  ['End', ({ record }, writeTime) => writeTime(record.endedAt)],
  ['Duration', ({ record }) => durationOf(record)],
  ['Owner', ({ record: { owner } }) => `${owner.name} (${owner.email})`],
  ['Location', ({ record }) => record.location],
  ['Description', ({ record }) => record.long_description],
  ['Tags', ({ record }) => record.tags.join(', ')],
  ['Solved', ({ record }) => (record.completed ? 'yes' : 'no')],
  ['Shared with', ({ teams }) => teams.join(', ')],
];

/** A line a call. */
export const csvRowsOf = (reports: Report[]): Cell[][] => [
  ['Title', ...DETAILS.map(([label]) => label), 'Participants', 'Chat messages'],
  ...reports.map((report) => [
    report.record.title,
    ...DETAILS.map(([, value]) => value(report, iso)),
    report.record.members.map(({ name, id }) => `${name} (${id})`).join(', '),
    report.chat.length,
  ]),
];

export const titleOf = ({ title, startedAt }: CallRecord) => title || `Call of ${DAY.format(startedAt)}`;

/** `pictures` are those that can be shown, out of `pictureCount`. */
export function pdfBlocksOf(report: Report, pictures: Buffer[], pictureCount: number): PdfBlock[] {
  const { record, chat } = report;
  const details = DETAILS.map(([label, value]): [string, string] => [label, value(report, moment)]);
  const members = record.members.map(({ name, id, visits }) => [
    name,
    id,
    visits.map(({ came, went }) => `${TIME.format(came)} – ${went ? TIME.format(went) : ''}`).join('\n'),
  ]);
  const messages = chat.map(({ date, from, chatMessage }) => [
    TIME.format(new Date(date)),
    from,
    chatMessage,
  ]);

  const blocks: PdfBlock[] = [
    { heading: titleOf(record) },
    { lines: details.filter(([, value]) => value) },
    { subheading: 'Participants' },
    { table: { head: ['Name', 'Address or number', 'In the call'], widths: [3, 4, 3], rows: members } },
  ];
  if (messages.length > 0) {
    const table = { head: ['Time', 'From', 'Message'], widths: [1, 2, 5], rows: messages };
    blocks.push({ subheading: 'Chat' }, { table });
  }
  if (pictureCount > 0) blocks.push({ subheading: 'Pictures' }, { pictures });
  if (pictureCount > pictures.length) {
    blocks.push({ text: `${pictureCount - pictures.length} more in the call history.` });
  }
  return blocks;
}
