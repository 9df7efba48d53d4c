import { isRecord } from '../checks/isRecord.ts';
import { conflictsBetween, conflictsLeft, deletionsIn, type Conflict } from './conflicts.ts';
import { haveIds, holds, idOf, isSame, merge } from './versions.ts';

/** What somebody is writing of a record. */
export interface Draft<Edited> {
  record: Edited;
  /** The record as it was when the person began to edit. */
  base: Edited;
  /** What they have sent without an answer. */
  sent: Edited[];
  /** Where somebody else has changed the same, and nobody has chosen yet. */
  conflicts: Conflict[];
}

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : value === null ? 'none' : typeof value);

const fits = (value: unknown, blank: unknown) =>
  blank === null ? value !== undefined && !Array.isArray(value) : kindOf(value) === kindOf(blank);

/**
 * The fields of `blank`, with the kept values that still fit: an earlier version of the client may have kept them. In the
 * place of all others stand those of `otherwise`.
 */
export const fitted = <Edited extends object>(
  kept: object | undefined,
  blank: Edited,
  otherwise = blank,
): Edited =>
  Object.fromEntries(
    Object.entries(blank).map(([field, value]) => {
      const own: unknown = kept && Reflect.get(kept, field);
      return [field, fits(own, value) ? own : Reflect.get(otherwise, field)];
    }),
  ) as Edited;

/** `before`, with what a save of `sent` has made of it though its answer got lost: that is nobody else's change. */
export function withSent<Value>(before: Value, sent: unknown, now: unknown): Value;
export function withSent(before: unknown, sent: unknown, now: unknown): unknown {
  if (isSame(now, before)) return before;
  if (isRecord(before) && isRecord(sent) && isRecord(now)) {
    const names = Object.keys({ ...before, ...sent, ...now });
    return Object.fromEntries(names.map((name) => [name, withSent(before[name], sent[name], now[name])]));
  }
  if (sent !== undefined && holds(now, sent)) return sent;
  if (!haveIds(before) || !haveIds(sent) || !haveIds(now)) return before;
  const [own, stored] = [sent, now].map((list) => new Map(list.map((entry) => [idOf(entry), entry])));
  const known = new Set(before.map(idOf));
  return [
    ...before.map((entry) => withSent(entry, own!.get(idOf(entry)), stored!.get(idOf(entry)))),
    ...sent.filter((entry) => !known.has(idOf(entry)) && stored!.has(idOf(entry))),
  ];
}

/** A record names its files in its own way. */
const fileIn = (value: unknown): unknown =>
  isRecord(value) && (value.fileType || value.contentType) ? (value.id ?? value._id) : undefined;

const filesIn = (value: unknown): unknown[] =>
  Array.isArray(value) || isRecord(value)
    ? [fileIn(value), ...Object.values(value).flatMap(filesIn)].filter(Boolean)
    : [];

/** `written` without the files that `before` had and `now` hasn't: they are deleted, and nothing may name them. */
export function withoutGoneFiles<Written>(written: Written, before: unknown, now?: unknown): Written {
  const left = new Set(filesIn(now));
  const gone = new Set(filesIn(before).filter((id) => !left.has(id)));
  if (gone.size === 0) return written;
  const strip = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.filter((entry) => !gone.has(fileIn(entry))).map(strip);
    if (!isRecord(value)) return gone.has(value) ? '' : value;
    const fields = Object.entries(value).filter(([, field]) => !gone.has(fileIn(field)));
    return Object.fromEntries(fields.map(([name, field]) => [name, strip(field)]));
  };
  return strip(written) as Written;
}

/** A course's people also change with other courses, which is no news for whoever writes this one. */
const withoutReaders = (record: object) => ({
  ...record,
  sharedWithUsers: undefined,
  sharedWithTeams: undefined,
});

/**
 * The draft, when `theirs` is what the server has by now. `isOvertaken`: somebody else has changed the record. Entries that
 * one has deleted and the other has changed stay until somebody has chosen, but for their files.
 */
export function catchUp<Edited extends object>(
  draft: Draft<Edited>,
  theirs: Edited,
): Draft<Edited> & { isOvertaken: boolean } {
  const { record, base, sent, conflicts: open } = draft;
  if (isSame(theirs, base)) return { ...draft, isOvertaken: false };
  const before = sent.reduce((known, attempt) => withSent(known, attempt, theirs), base);
  const merged = withoutGoneFiles(merge(before, record, theirs), before, theirs);
  const conflicts = [
    ...conflictsBetween(merged, withoutGoneFiles(merge(before, theirs, record), before, theirs)),
    ...deletionsIn(merged, before, record, theirs),
  ];
  // A record has room for one title image.
  const pictures: unknown = Reflect.get(merged, 'avatar');
  if (Array.isArray(pictures) && pictures.length > 1) {
    const [mine, stored]: unknown[] = [Reflect.get(record, 'avatar'), Reflect.get(theirs, 'avatar')];
    conflicts.push({ path: ['avatar'], mine, theirs: stored });
    Reflect.set(merged, 'avatar', mine);
  }
  const isKnown = ({ path }: Conflict) => conflicts.some((one) => isSame(one.path, path));
  return {
    record: merged,
    base: theirs,
    sent: [],
    conflicts: [...conflictsLeft(open, merged).filter((one) => !isKnown(one)), ...conflicts],
    isOvertaken:
      !(sent.length > 0 && holds(theirs, before)) && !isSame(withoutReaders(theirs), withoutReaders(base)),
  };
}
