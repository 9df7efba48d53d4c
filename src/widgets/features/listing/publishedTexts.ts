import type { LocalizedText } from '../../../protocol/instructions.ts';
import { saysSomething } from '../../app/translations.ts';

/** What readers get of a record's texts: a language that is still being written is nothing for them yet. */
export function publishedTexts(texts?: LocalizedText | null, locales?: string[] | null): LocalizedText {
  const published = Object.entries(texts ?? {}).filter(
    ([code, text]) => locales?.includes(code) && saysSomething(text),
  );
  return published.length > 0 ? Object.fromEntries(published) : (texts ?? {});
}
