import type { LanguageContent } from '../../protocol/contentManagement.ts';

/** What somebody wrote goes before the default, and the person's language before English. */
export function pickText(entries: readonly Omit<LanguageContent, 'title'>[], language: string): string {
  const texts = [language, 'en'].flatMap((code) => {
    const entry = entries.find((candidate) => candidate?.language === code);
    return [entry?.content, entry?.defaultContent];
  });
  return texts.find(Boolean) ?? '';
}

/** Where anybody reads a template in a browser. */
export const templatePage = (server: string, title: string): string =>
  `${server}/api/contentmanagement/title/${encodeURIComponent(title)}/html`;
