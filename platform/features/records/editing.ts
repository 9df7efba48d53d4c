import { CALL_TEXT_LIMITS } from '../../../src/protocol/callRecords.ts';
import { CALL_NOTES_LIMITS } from '../../../src/protocol/conference.ts';
import { doTagsFit, longestText } from '../../../src/shared/rules/callNotes.ts';
import type { StoredUser } from '../../core/records.ts';
import { dateOf, refuse } from '../../core/request.ts';
import type { Shaped } from '../../core/shape.ts';
import { MINUTE, steadyNow } from '../../core/time.ts';
import type { CallRecord } from './table.ts';

export const FORM = {
  title: 'text',
  short_description: 'text',
  long_description: 'text',
  location: 'text',
  endDate: 'text',
  tags: ['text'],
  team: ['text'],
  knowledgebase: 'flag',
  completed: 'flag',
  lastEditDate: 'text',
} as const;

type Form = Shaped<typeof FORM>;

/** In ms. The clock of the device on which the end was chosen may be ahead by so much. */
const CLOCK_ERROR = 5 * MINUTE;
const LOCK_LIFETIME = 5 * MINUTE;

/** What somebody wrote in the call and could save only after it goes into the description. */
const LIMITS = { ...CALL_TEXT_LIMITS, long_description: CALL_NOTES_LIMITS.description };

function textOf(field: keyof typeof LIMITS, record: CallRecord, form: Form) {
  const text = form[field] ?? record[field];
  const longest = Math.max(LIMITS[field], longestText(field, record[field]));
  return text === record[field] || text.length <= longest ? text : refuse('TextTooLong');
}

function tagsOf(record: CallRecord, form: Form) {
  const tags = form.tags ?? record.tags;
  return doTagsFit(tags, record.tags) ? tags : refuse('TextTooLong');
}

/** A call that runs has no end to change. */
function endOf({ startedAt, endedAt }: CallRecord, { endDate }: Form) {
  const date = dateOf(endDate);
  const end = date && endedAt ? Date.parse(date) : endedAt;
  if (end === undefined || end === endedAt) return end;
  return end >= startedAt && end <= Date.now() + CLOCK_ERROR ? end : refuse('InvalidDate');
}

function sharingOf(record: CallRecord, form: Form, user: StoredUser) {
  if (record.owner._id !== user._id) return {};
  const team = [...new Set(form.team ?? record.team)];
  if (team.some((id) => !record.team.includes(id) && !user.teams.includes(id))) refuse('InvalidTeam');
  return { team, knowledgebase: form.knowledgebase ?? record.knowledgebase };
}

/**
 * The time of the record's last change, which clients send back with their own. An older one means that they haven't seen
 * that change.
 */
export const editTimeOf = ({ lastEditDate, startedAt }: CallRecord) =>
  new Date(lastEditDate ?? startedAt).toISOString();

/** The record after `user` has sent the form. Under another's lock only the solved mark counts. */
export function edited(record: CallRecord, form: Form, user: StoredUser, isLocked: boolean): CallRecord {
  const marked = {
    ...record,
    completed: form.completed ?? record.completed,
    lastEditor: user.email,
    lastEditDate: Math.max(Date.now(), (record.lastEditDate ?? 0) + 1),
  };
  if (isLocked) return marked;
  return {
    ...marked,
    title: textOf('title', record, form),
    short_description: textOf('short_description', record, form),
    long_description: textOf('long_description', record, form),
    location: textOf('location', record, form),
    tags: tagsOf(record, form),
    endedAt: endOf(record, form),
    ...sharingOf(record, form, user),
  };
}

/** The id of the person who holds the record's lock. */
export const editorOf = ({ lock }: CallRecord) =>
  lock && Math.abs(steadyNow() - lock.refreshedAt) < LOCK_LIFETIME ? lock.editor : null;
