import {
  PRIVACY_TAGS,
  type ContentTemplate,
  type LanguageContent,
} from '../../../protocol/contentManagement.ts';

const listOf = <Entry>(list: Entry[] | undefined): Entry[] =>
  Array.isArray(list) ? list.filter(Boolean) : [];

/** With the lists that a stored one may lack. Fields that the client doesn't know travel back with it. */
export const readTemplate = (template: ContentTemplate): ContentTemplate => ({
  ...template,
  tags: listOf(template.tags),
  variables: listOf(template.variables),
  data: listOf(template.data),
});

export const supportedLanguages = ({ data }: ContentTemplate): string[] =>
  data.filter(({ defaultContent }) => defaultContent !== null).map(({ language }) => language);

/** A language as the editor opens it: without a text of its own, the default stands there. */
export function entryOf({ data }: ContentTemplate, language: string): LanguageContent {
  const entry = data.find((one) => one.language === language);
  if (!entry) return { language, title: '', content: null, defaultContent: null };
  return { ...entry, title: entry.title ?? '', content: entry.content ?? entry.defaultContent ?? null };
}

export function withEntry(template: ContentTemplate, entry: LanguageContent): ContentTemplate {
  const position = template.data.findIndex(({ language }) => language === entry.language);
  return {
    ...template,
    data: position < 0 ? [...template.data, entry] : template.data.with(position, entry),
  };
}

export function currentTemplateHasUnsavedChanges(
  template: ContentTemplate,
  edited: LanguageContent,
): boolean {
  const { title, content } = entryOf(template, edited.language);
  return title !== edited.title || (content ?? '') !== (edited.content ?? '');
}

export const addTemplateTag = (template: ContentTemplate, tag: string): ContentTemplate => ({
  ...template,
  tags: [...template.tags, tag],
});

/** The main privacy tag takes the other three along. */
export const removeTemplateTag = (template: ContentTemplate, tag: string): ContentTemplate => ({
  ...template,
  tags: template.tags.filter((other) => !other.includes(tag)),
});

const textHasForbiddenHtmlTags = (text: string) => text.includes('<html>') || /<!DOCTYPE/i.test(text);

/** A whole page can't stand inside the privacy page. */
export const privacyTogglesAreNotValid = ({ tags, data }: ContentTemplate): boolean =>
  tags.includes(PRIVACY_TAGS.included) && data.some(({ content }) => textHasForbiddenHtmlTags(content ?? ''));

export const hasCode = ({ mimeType }: Pick<ContentTemplate, 'mimeType'>): boolean => mimeType === 'ejs';

export const wrapVariable = (template: ContentTemplate, name: string): string =>
  hasCode(template) ? `<%= ${name} %>` : `###${name}###`;
