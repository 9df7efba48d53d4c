import { searchable } from '../../../../shared/rules/searchable.ts';
import { LANGUAGES } from '../../../../shared/texts/texts.ts';

/** The languages whose name or code holds the text. */
export function findLanguages(text: string) {
  const wanted = searchable(text.trim());
  return LANGUAGES.filter(({ name, code }) => searchable(name).includes(wanted) || code.includes(wanted));
}
