import { isRecord } from '../checks/isRecord.ts';

type Fields = Record<string, unknown>;

const keysOf = (...records: Fields[]) => [...new Set(records.flatMap(Object.keys))];

/** Whether two records say the same. A field without a value says nothing, and the order of fields doesn't count. */
export function isSame(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (one instanceof Date && other instanceof Date) return Object.is(one.getTime(), other.getTime());
  if (Array.isArray(one) && Array.isArray(other))
    return one.length === other.length && one.every((entry, index) => isSame(entry, other[index]));
  return isRecord(one) && isRecord(other) && keysOf(one, other).every((key) => isSame(one[key], other[key]));
}

const areWords = (list: unknown[]) => list.every((entry) => typeof entry === 'string');

/** Whether `stored` says all that `sent` says. A server adds ids, dates, and people who have a record through others. */
export function holds(stored: unknown, sent: unknown): boolean {
  if (Array.isArray(stored) && Array.isArray(sent) && areWords(stored) && areWords(sent))
    return sent.every((word) => stored.includes(word));
  if (Array.isArray(stored) && Array.isArray(sent))
    return stored.length === sent.length && sent.every((entry, index) => holds(stored[index], entry));
  if (!isRecord(stored) || !isRecord(sent)) return isSame(stored, sent);
  return Object.entries(sent).every(([key, value]) => value === undefined || holds(stored[key], value));
}

/** Whether a value holds texts by language code. One of the codes is "id". */
export const areTexts = (value: unknown): value is Fields =>
  isRecord(value) &&
  Object.entries(value).every(([code, text]) => code.length === 2 && typeof text === 'string');

export const idOf = (entry: unknown): unknown =>
  isRecord(entry) ? (entry.id ?? entry._id ?? entry.lessonRef ?? entry.email) : entry;

export const haveIds = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.every((entry) => typeof idOf(entry) === 'string');

function mergeValues(base: unknown, mine: unknown, theirs: unknown): unknown {
  if (isSame(mine, base)) return theirs;
  if (isSame(theirs, base)) return mine;
  if (areTexts(mine) && areTexts(theirs)) return mergeFields(base, mine, theirs);
  if (haveIds(mine) && haveIds(theirs)) return mergeLists(haveIds(base) ? base : [], mine, theirs);
  return mine;
}

function mergeFields(base: unknown, mine: Fields, theirs: Fields): Fields {
  const before = isRecord(base) ? base : {};
  const merged = (key: string) => [key, mergeValues(before[key], mine[key], theirs[key])];
  return Object.fromEntries(keysOf(theirs, mine).map(merged));
}

function mergeLists(base: unknown[], mine: unknown[], theirs: unknown[]): unknown[] {
  const [before, own, others] = [base, mine, theirs].map(
    (list) => new Map(list.map((entry) => [idOf(entry), entry])),
  ) as [Map<unknown, unknown>, Map<unknown, unknown>, Map<unknown, unknown>];

  const haveIMoved = !isSame(
    [...own.keys()].filter((id) => before.has(id)),
    [...before.keys()].filter((id) => own.has(id)),
  );
  const [ids, further] = (haveIMoved ? [own, others] : [others, own]).map((list) => [...list.keys()]) as [
    unknown[],
    unknown[],
  ];
  // Entries that only the other list has go behind the one that they follow there.
  further.forEach((id, index) => {
    if (!ids.includes(id)) ids.splice(index === 0 ? 0 : ids.indexOf(further[index - 1]) + 1, 0, id);
  });

  return ids.flatMap((id) => {
    const [mineNow, theirsNow] = [own.get(id), others.get(id)];
    if (isRecord(mineNow) && isRecord(theirsNow)) return mergeFields(before.get(id), mineNow, theirsNow);
    const left = mineNow ?? theirsNow;
    // One side has removed the entry, and the other hasn't changed it. Servers add to what they store.
    const isUntouched = (own.has(id) ? isSame : holds)(left, before.get(id));
    const isRemoved = before.has(id) && !(own.has(id) && others.has(id)) && isUntouched;
    return isRemoved ? [] : [left];
  });
}

/**
 * Two people have changed a record since it was `base`: the answer has the work of both, language by language and entry
 * by entry. Where both have changed the same text, `mine` stands, so its author must be told that somebody else changed
 * it, too.
 */
export const merge = <Edited extends object>(base: Edited, mine: Edited, theirs: Edited): Edited =>
  isRecord(mine) && isRecord(theirs) ? (mergeFields(base, mine, theirs) as Edited) : mine;
