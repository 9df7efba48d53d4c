import type { StoredCallEntry } from '../../../protocol/callRecords.ts';
import type { TeamRecord } from '../../../protocol/user.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { writeDottedDay } from '../../../shared/dates.ts';
import type { Texts } from '../../core/texts/texts.ts';

export type Team = Pick<TeamRecord, '_id' | 'name'>;

/** A record as the screens hold it. */
export interface CallEntry extends Omit<StoredCallEntry, 'owner' | 'startDate' | 'endDate'> {
  /** The user's id. */
  owner: string | null;
  ownerEmail?: string;
  startDate: Date | null;
  endDate: Date | null;
  /** The duration in words. */
  duration: string;
}

export function readDate(value: unknown): Date | null {
  const date = value && (typeof value === 'string' || typeof value === 'number') ? new Date(value) : null;
  return date && !Number.isNaN(date.getTime()) ? date : null;
}

export function calculateDuration(
  { startDate, endDate, emptyTime }: Pick<CallEntry, 'startDate' | 'endDate' | 'emptyTime'>,
  t: Texts['t'],
): string {
  const time =
    startDate && endDate ? endDate.getTime() - startDate.getTime() - (Number(emptyTime) || 0) : NaN;
  const seconds = Math.max(0, Math.floor(time / 1000));
  if (Number.isNaN(seconds)) return t('dialog.callhistory.text.couldNotDetermine');
  return [
    `${Math.floor(seconds / 3600)} ${t('dialog.callhistory.text.hours')}`,
    `${Math.floor(seconds / 60) % 60} ${t('dialog.callhistory.text.minutes')}`,
    `${seconds % 60} ${t('dialog.callhistory.text.seconds')}`,
  ].join(' ');
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined);

/** The entries of a list without those that are empty, which would keep people from all others. */
export const listOf = <Entry>(list: Entry[] | undefined) =>
  Array.isArray(list) ? list.filter((entry) => entry !== null && entry !== undefined) : undefined;

export function readCallEntry(stored: StoredCallEntry, t: Texts['t']): CallEntry {
  const owner = fieldsOf(stored.owner);
  const [startDate, endDate] = [readDate(stored.startDate), readDate(stored.endDate)];
  return {
    ...stored,
    title: textOf(stored.title),
    short_description: textOf(stored.short_description),
    tags: listOf(stored.tags),
    participants: listOf(stored.participants),
    chatMessages: listOf(stored.chatMessages),
    owner: textOf(stored.owner) ?? textOf(owner._id) ?? null,
    ownerEmail: textOf(owner.email),
    startDate,
    endDate,
    duration: calculateDuration({ ...stored, startDate, endDate }, t),
  };
}

export function writeCallEntry(entry: CallEntry): StoredCallEntry {
  const { ownerEmail: _email, startDate, endDate, ...stored } = entry;
  return { ...stored, startDate: startDate?.toISOString() ?? null, endDate: endDate?.toISOString() ?? null };
}

/** Sorts by the start. Calls that began together, or have no date, stand in the server's order turned round. */
export const newestFirst = (calls: CallEntry[]) =>
  calls.toReversed().toSorted((a, b) => Number(b.startDate) - Number(a.startDate));

/** The teams that a call is shared with, in the order of `teams`. */
export const teamsOf = ({ team }: Pick<CallEntry, 'team'>, teams: Team[]) =>
  teams.filter(({ _id }) => [team].flat().includes(_id));

export const isInitiator = ({ owner, ownerEmail }: CallEntry, id?: string) =>
  id !== undefined && (id === owner || id === ownerEmail);

export const dayOf = (date: Date | null) => (date ? writeDottedDay(date) : '');

/** "14:30:05". */
export const timeOf = (date: Date | null) => date?.toLocaleTimeString('de') ?? '';

export const momentOf = (date: Date | null) => (date ? `${dayOf(date)} ${timeOf(date)}` : '');

/** What stands for the title of a call that has none. A translation may have no place for the date. */
export function placeholderTitleOf({ startDate }: CallEntry, t: Texts['t']): string {
  const date = dayOf(startDate);
  const text = t('dialog.callhistory.text.titlePlaceholder', { date });
  return text.includes(date) ? text.trim() : `${text} ${date}`;
}
