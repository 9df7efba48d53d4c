import { searchable } from '../../../shared/rules/searchable.ts';

const words = new WeakMap<object, string>();

/** Nobody sees them, and a piece of a word is easily found in one. */
const HIDDEN = ['_id', 'id', 'token', 'logins'];

function textOf(value: unknown): string {
  if (typeof value !== 'object') return value === undefined ? '' : String(value);
  const seen = Object.entries(value ?? {}).filter(([name]) => !HIDDEN.includes(name));
  return seen.map(([, part]) => textOf(part)).join('\n');
}

/** Everything that stands in a record, as a search compares it. Lists are searched with every key: each record is read once. */
function wordsOf(record: object): string {
  let known = words.get(record);
  if (known === undefined) words.set(record, (known = searchable(textOf(record))));
  return known;
}

/** The records with a field that contains the text, whatever its case. */
export function findRecords<Item extends object>(records: Item[], text: string): Item[] {
  const wanted = searchable(text);
  return wanted ? records.filter((record) => wordsOf(record).includes(wanted)) : records;
}
