/** Letters that one keyboard writes in another way than the next: the Turkish i, and the Persian k and y. */
const ALIKE: Record<string, string> = { ı: 'i', ß: 'ss', ك: 'ک', ي: 'ی', ى: 'ی' };

/** Leaves out accents, and the invisible break inside Persian words. */
const withoutAccents = (text: string) =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f\u200c]/g, '')
    .replace(/[ıßكيى]/g, (letter) => ALIKE[letter] ?? letter);

/** A text as searches compare it: "muller" finds "Müller", also where that was written on a Mac, as two characters. */
export const searchable = (text: string): string => withoutAccents(text).toLowerCase();

/** Whether one of the texts that people read of a record holds this one. */
export const hasText = (texts: readonly (string | null | undefined)[], text: string): boolean =>
  texts.some((one) => searchable(one ?? '').includes(searchable(text)));

function expressionOf(text: string): RegExp {
  const literal = text.replace(/[\\^$.*+?()[\]{}|]/g, String.raw`\$&`);
  try {
    return new RegExp(`${new RegExp(text).source}|${literal}`, 'i');
  } catch {
    return new RegExp(literal, 'i');
  }
}

/**
 * For searches that take an expression: tells whether a text answers to it. They also find what is written just so, as
 * "filter (HP 180)" is.
 */
export function finderOf(searchText: string): (text: string) => boolean {
  const expression = expressionOf(withoutAccents(searchText));
  return (text) => expression.test(withoutAccents(text));
}
