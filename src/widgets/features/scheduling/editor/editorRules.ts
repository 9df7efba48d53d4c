import type { ContactListRow, ContactTeam } from '../../../../protocol/contacts.ts';
import type { FileRecord } from '../../../../protocol/files.ts';
import type { ScheduledCall, ScheduledCallRequest, SchedulingConfig } from '../../../../protocol/sessions.ts';
import { isPlainAddress } from '../../../../shared/patterns/addresses.ts';
import { isFittingLength, LONGEST_CALL, wholeMinutes } from '../../../../shared/rules/callLength.ts';
import { hasText } from '../../../../shared/rules/searchable.ts';
import { isSame } from '../../../../shared/rules/versions.ts';
import { participantsOf, type Participant } from '../people.ts';

export interface CallForm {
  title: string;
  shortDescription: string;
  longDescription: string;
  location: string;
  startDate: Date;
  endDate: Date;
  /** Members may enter so many minutes before the start. */
  createThreshold: number;
  participants: Participant[];
  waitingArea: boolean;
  trainingCall: boolean;
  joinPreviewImage: FileRecord | null;
}

export const formFields = (form: CallForm): CallForm => ({
  title: form.title,
  shortDescription: form.shortDescription,
  longDescription: form.longDescription,
  location: form.location,
  startDate: form.startDate,
  endDate: form.endDate,
  createThreshold: form.createThreshold,
  participants: form.participants,
  waitingArea: form.waitingArea,
  trainingCall: form.trainingCall,
  joinPreviewImage: form.joinPreviewImage,
});

/** Whether somebody would miss a new call, which has its dates and switches before anybody has touched them. */
export const isBegun = (form: CallForm): boolean =>
  [form.title, form.shortDescription, form.longDescription, form.location].some(Boolean) ||
  form.participants.length > 0 ||
  form.joinPreviewImage !== null;

interface Times extends Pick<CallForm, 'startDate' | 'endDate'> {
  /** The earliest start. */
  nowDate: Date;
  config: SchedulingConfig['scheduling'];
}

const MINUTE = 60_000;

const later = (date: Date, minutes: number) => new Date(date.getTime() + minutes * MINUTE);

export const endLimits = (start: Date, config: Times['config']) => ({
  min: later(start, config.timeSpanInMinutesCallMinDuration),
  max: later(start, LONGEST_CALL),
});

/** An emptied field brings the usual length back. */
export function endAt(end: Date | null, { startDate, config }: Omit<Times, 'endDate'>): Date {
  if (!end) return later(startDate, config.timeSpanInMinutesCallDuration);
  const { min, max } = endLimits(startDate, config);
  return end > max ? max : end < min ? min : end;
}

/** The end follows the start, with the usual length. */
export function startAt(start: Date | null, times: Pick<Times, 'nowDate' | 'config'>) {
  const startDate = !start || start < times.nowDate ? times.nowDate : start;
  const usualEnd = endAt(null, { ...times, startDate });
  return { startDate, endDate: start ? endAt(usualEnd, { ...times, startDate }) : usualEnd };
}

/** The earliest start that the form allows. A new call begins at the moment when the form opens. */
export const earliestStart = (opened: Date) => new Date(opened.getTime() - 1000);

/** The times of a form in which nobody has chosen any. */
export function freshTimes({ nowDate, config }: Pick<Times, 'nowDate' | 'config'>) {
  return { nowDate, ...startAt(new Date(nowDate.getTime() + 1000), { nowDate, config }) };
}

/** The other dates of a new call that was left and is gone on with: a start that nobody has chosen is always now. */
export function moveUnchosenStart({ nowDate, startDate, endDate }: Partial<Times>, now: Date) {
  if (!startDate || !endDate || earliestStart(startDate).getTime() !== nowDate?.getTime()) return {};
  return { startDate: now, endDate: new Date(now.getTime() + endDate.getTime() - startDate.getTime()) };
}

export const isStartValid = ({ startDate, nowDate }: Times) =>
  wholeMinutes(startDate) >= wholeMinutes(nowDate);

export const isEndValid = ({ startDate, endDate, config }: Times) =>
  isFittingLength(startDate, endDate, config);

/** Why the form can't be sent. */
export function faultOf(form: Times & Pick<CallForm, 'title' | 'participants'>, now: number) {
  if (form.title.trim() === '') return 'missingTitle';
  if (form.participants.length === 0) return 'missingParticipant';
  // Who comes back to a form after lunch would ask people into a call that is over.
  if (!isStartValid(form) || form.endDate.getTime() <= now) return 'start';
  return isEndValid(form) ? null : 'end';
}

export interface ParticipantChange {
  data: Participant;
  /** It was typed, not chosen. */
  input?: boolean;
  isSelf?: boolean;
}

/** Choosing somebody twice takes them out again. Null when the address is refused. */
export function changeParticipants(
  participants: Participant[],
  { data, input, isSelf }: ParticipantChange,
  contacts: readonly ContactListRow[],
): Participant[] | null {
  const others = participants.filter(({ email }) => email !== data.email);
  const isKnown = others.length < participants.length;
  if (input && (isKnown || isSelf)) return null;
  if (isKnown) return others;
  if (!isPlainAddress(data.email)) return null;
  const contact = contacts.filter((row) => 'email' in row).find(({ email }) => email === data.email);
  return [...participants, contact ?? data];
}

/** Servers answer with flat rows, or with the teams and their members. */
export const contactRows = (answer: readonly (ContactListRow | ContactTeam)[]): ContactListRow[] =>
  answer.flatMap((row) => ('user' in row ? [{ rowHeader: row.name }, ...row.user] : [row]));

export function searchContacts(rows: ContactListRow[], searchText: string): ContactListRow[] {
  const wordsOf = (row: ContactListRow) => ('rowHeader' in row ? [row.rowHeader] : [row.name, row.email]);
  return rows.filter((row) => hasText(wordsOf(row), searchText));
}

/** Whether the server has invited these people. It may invite the owner, too, and know an address as a member's. */
function hasInvited({ invitations, owner }: ScheduledCall, sent: ScheduledCallRequest): boolean {
  const stored = participantsOf(invitations).filter(({ _id }) => !_id || _id !== owner._id);
  const asked = sent.invitations.filter((one) => !('user' in one) || one.user !== owner._id);
  const isStored = (one: (typeof asked)[number]) =>
    stored.some(({ _id, email }) =>
      'user' in one ? one.user === _id : one.email.toLowerCase() === email.toLowerCase(),
    );
  return stored.length === asked.length && asked.every(isStored);
}

/** Whether the server has made the call of this request. It cleans descriptions, and adds to the rest. */
export const isCallOf = (call: ScheduledCall, sent: ScheduledCallRequest): boolean =>
  call.title === sent.title &&
  call.location === sent.location &&
  Date.parse(call.startDate) === sent.startDate &&
  Date.parse(call.targetEndDate ?? '') === sent.targetEndDate &&
  hasInvited(call, sent);

/** Whether the last change of the call was this request. */
export function isUpdatedBy(call: ScheduledCall, sent: ScheduledCallRequest): boolean {
  const comparable = ({ joinPreviewImage, ...request }: ScheduledCallRequest) => ({
    ...request,
    // The same person may look from another place.
    timeZone: undefined,
    invitations: [],
    joinPreviewImage: joinPreviewImage?._id,
  });
  return hasInvited(call, sent) && isSame(comparable(requestOf(formOf(call))), comparable(sent));
}

// This isn't done by `setSeconds`: in the hour that the end of summer time repeats, it would move a date into the first
// one.
const withoutSeconds = (date: Date) => date.getTime() - date.getUTCSeconds() * 1000;

export function requestOf(form: CallForm): ScheduledCallRequest {
  const startDate = withoutSeconds(form.startDate);
  return {
    title: form.title,
    short_description: form.shortDescription,
    long_description_html: form.longDescription,
    location: form.location,
    startDate,
    targetEndDate: withoutSeconds(form.endDate),
    unlockDate: new Date(startDate - form.createThreshold * MINUTE).toISOString(),
    invitations: form.participants.map(({ _id, name, email }) => (name && _id ? { user: _id } : { email })),
    waitingArea: form.waitingArea,
    trainingCall: form.trainingCall,
    joinPreviewImage: form.joinPreviewImage,
    timeZone: new Intl.DateTimeFormat().resolvedOptions().timeZone,
  };
}

export const formOf = (call: ScheduledCall): CallForm => ({
  title: call.title ?? '',
  shortDescription: call.short_description ?? '',
  longDescription: call.long_description_html ?? '',
  location: call.location ?? '',
  startDate: new Date(call.startDate),
  endDate: new Date(call.targetEndDate ?? ''),
  createThreshold: (Date.parse(call.startDate) - Date.parse(call.unlockDate ?? '')) / MINUTE || 0,
  participants: participantsOf(call.invitations),
  waitingArea: call.waitingArea === true,
  trainingCall: call.trainingCall === true,
  joinPreviewImage: call.joinPreviewImage ?? null,
});
