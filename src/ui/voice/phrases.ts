import { inLatinDigits } from '../../shared/rules/serviceNumber.ts';

/** What a phrase does; one that ends in "*index" hands over the number spoken after it. */
export type PhraseAction = (spoken: string) => void;
export type Phrases = Record<string, PhraseAction>;

const CAPTURE = '*index';

/** In these languages recognisers set blanks where they like. */
const WITHOUT_BLANKS = /^(ja|ko|th|zh)/;

/** Letters, their marks and digits, so that neither case nor punctuation decides. */
const plain = (text: string, language: string) =>
  inLatinDigits(text)
    .normalize('NFKC')
    .toLocaleLowerCase(language)
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, WITHOUT_BLANKS.test(language) ? '' : ' ')
    .trim();

/**
 * The number after the fixed part of a phrase, and what follows it; the empty text for a plain phrase; undefined when
 * it wasn't said. A number that is written as a word can't be read: another guess may have it in figures.
 */
function match(phrase: string, utterance: string, language: string): string | undefined {
  const said = plain(utterance, language);
  if (!phrase.endsWith(CAPTURE)) return said !== '' && said === plain(phrase, language) ? '' : undefined;
  const fixed = plain(phrase.slice(0, -CAPTURE.length), language);
  const rest = said.slice(fixed.length).trim();
  return fixed !== '' && said.startsWith(fixed) && /^\d/.test(rest) ? rest : undefined;
}

/** Which of the phrases was said. The likeliest guess counts first, then the phrase that was added last. */
export function findSpoken<Entry extends { phrase: string }>(
  entries: Entry[],
  guesses: string[],
  language: string,
): { entry: Entry; spoken: string } | undefined {
  for (const guess of guesses) {
    const entry = entries.findLast(({ phrase }) => match(phrase, guess, language) !== undefined);
    if (entry) return { entry, spoken: match(entry.phrase, guess, language) ?? '' };
  }
  return undefined;
}
