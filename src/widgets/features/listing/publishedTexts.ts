import type { LocalizedText } from '../../../protocol/instructions.ts';

/** What readers get of a record's texts: a language that is still being written is nothing for them yet. */
export function publishedTexts(texts?: LocalizedText | null, locales?: string[] | null): LocalizedText {
  const published = Object.entries(texts ?? {}).filter(([code, text]) => text && locales?.includes(code));
  return published.length > 0 ? Object.fromEntries(published) : (texts ?? {});
}
