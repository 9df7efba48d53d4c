import {
  PRIVACY_TAGS,
  type ContentTemplate,
  type LanguageContent,
} from '../../../protocol/contentManagement.ts';
import { conflictsBetween, withTheirs, type Conflict } from '../../../shared/rules/conflicts.ts';
import { withSent } from '../../../shared/rules/drafts.ts';
import { holds, isSame, merge } from '../../../shared/rules/versions.ts';

const listOf = <Entry>(list: Entry[] | undefined): Entry[] =>
  Array.isArray(list) ? list.filter(Boolean) : [];

/** Adds the lists that a stored template may lack. Fields that the client doesn't know travel back with it. */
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

/** What an edit changes of a template: its tags, and one language. */
export interface TemplateEdit {
  /** What it began from. */
  base: ContentTemplate;
  tags: string[];
  edited: LanguageContent;
  /** The template as it was sent without an answer. */
  sent?: ContentTemplate;
}

export const beginEdit = (base: ContentTemplate, language: string): TemplateEdit => ({
  base,
  tags: base.tags,
  edited: entryOf(base, language),
});

export const hasUnsavedChanges = ({ base, tags, edited }: TemplateEdit): boolean =>
  currentTemplateHasUnsavedChanges(base, edited) || !isSame(tags.toSorted(), base.tags.toSorted());

/** A kept edit, when `now` is what the server has; nothing where that has all of it. */
export function resumeEdit(kept: TemplateEdit, now: ContentTemplate) {
  const base = kept.sent ? withSent(kept.base, kept.sent, now) : kept.base;
  return hasUnsavedChanges({ ...kept, base: now })
    ? { edit: { ...kept, base }, isOvertaken: !holds(now, base) }
    : undefined;
}

/** Whether the company has written the language itself. */
export const hasOwnText = ({ data }: ContentTemplate, language: string): boolean =>
  data.some(
    ({ language: code, content, defaultContent }) =>
      code === language && Boolean(content) && content !== defaultContent,
  );

/**
 * The template as the server has it now, with the edit. `theirs` are the conflicts in which the stored version stays. A
 * language that nobody has written in here goes back as it came.
 */
export function joinEdit(
  { base, tags, edited }: TemplateEdit,
  now: ContentTemplate,
  theirs: Conflict[] = [],
): { toStore: ContentTemplate; conflicts: Conflict[] } {
  const { language } = edited;
  const comparedFields = (template: ContentTemplate, { title, content } = entryOf(template, language)) => ({
    tags: template.tags,
    title,
    content: content ?? '',
  });
  const stored = comparedFields(now);
  const [before, mine] = [comparedFields(base), comparedFields({ ...base, tags }, edited)];
  const merged = merge(before, mine, stored);
  const conflicts = conflictsBetween(merged, merge(before, stored, mine));
  const { tags: joinedTags, ...texts } = theirs.reduce(withTheirs, merged);
  const isAsStored = texts.title === stored.title && texts.content === stored.content;
  const toStore = isAsStored ? now : withEntry(now, { ...entryOf(now, language), ...texts });
  return { toStore: { ...toStore, tags: joinedTags }, conflicts };
}

export const addTemplateTag = (tags: string[], tag: string): string[] => [...tags, tag];

/** The main privacy tag takes the other three along. */
export const removeTemplateTag = (tags: string[], tag: string): string[] =>
  tags.filter((other) => !other.includes(tag));

const textHasForbiddenHtmlTags = (text: string) => text.includes('<html>') || /<!DOCTYPE/i.test(text);

/** A whole page can't stand inside the privacy page. */
export const privacyTogglesAreNotValid = ({ tags, data }: ContentTemplate): boolean =>
  tags.includes(PRIVACY_TAGS.included) && data.some(({ content }) => textHasForbiddenHtmlTags(content ?? ''));

export const hasCode = ({ mimeType }: Pick<ContentTemplate, 'mimeType'>): boolean => mimeType === 'ejs';

export const wrapVariable = (template: ContentTemplate, name: string): string =>
  hasCode(template) ? `<%= ${name} %>` : `###${name}###`;
