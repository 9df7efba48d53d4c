import { LANGUAGES } from '../../../../shared/texts/texts.ts';

/** The languages whose name or code holds the text. */
export function findLanguages(text: string) {
  const wanted = text.trim().toLowerCase();
  return LANGUAGES.filter(({ name, code }) => name.toLowerCase().includes(wanted) || code.includes(wanted));
}
