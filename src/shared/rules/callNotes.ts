import { CALL_TEXT_LIMITS } from '../../protocol/callRecords.ts';
import { CALL_NOTES_LIMITS, type WrittenNotes } from '../../protocol/conference.ts';

type Field = keyof WrittenNotes;

const FIELDS = ['title', 'description', 'tags'] as const;

/** Texts also count as the same when a server has trimmed one. */
const plain = (value: string | string[]) => JSON.stringify([value].flat().map((text) => text.trim()));

export const isSameText = (one: string | string[], other: string | string[]): boolean =>
  plain(one) === plain(other);

export const areSameNotes = (one: WrittenNotes, other: WrittenNotes): boolean =>
  FIELDS.every((field) => isSameText(one[field], other[field]));

/** How long a text may get. One that is longer already stays, and can be shortened. */
const longestNote = (field: 'title' | 'description', saved: Pick<WrittenNotes, typeof field>): number =>
  Math.max(CALL_NOTES_LIMITS[field], saved[field].length);

/** How long a text may get in the history. One that is longer already came from the notes, and keeps their room. */
export function longestText(field: keyof typeof CALL_TEXT_LIMITS, stored = ''): number {
  const limit = CALL_TEXT_LIMITS[field];
  return stored.length > limit ? CALL_NOTES_LIMITS[field === 'title' ? field : 'description'] : limit;
}

export const doTagsFit = (tags: string[], saved: string[]): boolean =>
  tags.length <= Math.max(CALL_NOTES_LIMITS.tags, saved.length) &&
  tags.every((tag) => tag.length <= CALL_NOTES_LIMITS.tag || saved.includes(tag));

/** Whether a call takes these notes in place of those that it has. */
export const doNotesFit = ({ title, description, tags }: WrittenNotes, saved: WrittenNotes): boolean =>
  title.length <= longestNote('title', saved) &&
  description.length <= longestNote('description', saved) &&
  doTagsFit(tags, saved.tags);

/** Somebody writes `notes`, and began with `before`. */
export interface NotesAtWork {
  notes: WrittenNotes;
  before: WrittenNotes;
}

/** The fields that the writer and others have changed, each in their own way. */
export const clashesOf = ({ notes, before }: NotesAtWork, saved: WrittenNotes): Field[] =>
  FIELDS.filter((field) =>
    [
      [notes, before],
      [saved, before],
      [notes, saved],
    ].every(([one, other]) => !isSameText(one![field], other![field])),
  );

/** The same work after others have saved theirs: it holds whatever they alone have changed. */
export function onTopOf(work: NotesAtWork, saved: WrittenNotes): NotesAtWork {
  const clashes = clashesOf(work, saved);
  const { notes, before } = work;
  const isTheirs = (field: Field) => isSameText(notes[field], before[field]);
  const pick = (isSaved: (field: Field) => boolean, own: WrittenNotes): WrittenNotes => ({
    title: (isSaved('title') ? saved : own).title,
    description: (isSaved('description') ? saved : own).description,
    tags: (isSaved('tags') ? saved : own).tags,
  });
  return { notes: pick(isTheirs, notes), before: pick((field) => !clashes.includes(field), before) };
}
