export { fieldsOf } from '../../src/shared/checks/fieldsOf.ts';

/** Something that should be a text; anything else is the empty one. */
export function textOf(value: unknown, longest = Infinity): string {
  if (typeof value !== 'string') return '';
  if (value.length <= longest) return value;
  // Copied: a mere slice keeps the whole text in memory.
  return Buffer.from(value.slice(0, longest), 'utf16le').toString('utf16le');
}
