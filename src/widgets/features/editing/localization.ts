import type { LocalizedText } from '../../../protocol/instructions.ts';
import { LANGUAGE_CODES } from '../../../shared/texts/texts.ts';
import { withoutLeftover } from './emptiedText.ts';

/** The languages of a record, by their codes. Each stands in one of the lists only. */
export interface Locales {
  /** Published; never empty. */
  locales: string[];
  localesInEdit: string[];
}

/** What the localisation bar asks for: to select a language, or to move one. */
export interface LocalizationChange {
  selectedLocale?: string;
  code?: string;
  method?: 'publish' | 'unpublish' | 'add' | 'delete';
}

export const emptyText = (): LocalizedText => Object.fromEntries(LANGUAGE_CODES.map((code) => [code, '']));

/** The text in the order of the codes, so that two texts that say the same compare as equal. */
export const withAllCodes = (text: LocalizedText | undefined): LocalizedText => ({ ...emptyText(), ...text });

export const isWritten = (text: LocalizedText | undefined): boolean =>
  Object.values(text ?? {}).some(Boolean);

export interface LocalizedRecord {
  title: LocalizedText;
  description: LocalizedText;
  steps?: { title: LocalizedText; content: LocalizedText }[];
}

/** Whether somebody would lose something with the language. */
export const isWrittenIn = (code: string, { title, description, steps = [] }: LocalizedRecord): boolean =>
  [title, description, ...steps.flatMap((step) => [step.title, step.content])].some((text) =>
    withoutLeftover(text[code] ?? ''),
  );

const without = (codes: string[], code: string) => codes.filter((other) => other !== code);

function moved({ locales, localesInEdit }: Locales, { code, method }: LocalizationChange): Locales {
  if (!code || !method) return { locales, localesInEdit };
  const [published, inEdit] = [without(locales, code), without(localesInEdit, code)];
  if (method === 'publish') return { locales: [...published, code], localesInEdit: inEdit };
  if (method === 'delete') return { locales, localesInEdit: inEdit };
  return published.length > 0
    ? { locales: published, localesInEdit: [...inEdit, code] }
    : { locales, localesInEdit };
}

/** The languages after `change`. The texts of a `deleted` one are for the record's owner to empty. */
export function localize(record: Locales, currentLocale: string, change: LocalizationChange) {
  const lists = moved(record, change);
  const selected = change.selectedLocale ?? currentLocale;
  const deleted = change.method === 'delete' ? change.code : undefined;
  return { lists, deleted, currentLocale: deleted === selected ? publishedOr(lists, '') : selected };
}

/** `code` when it is published, else the first language that is. */
export const publishedOr = ({ locales }: Locales, code: string): string =>
  locales.includes(code) ? code : (locales[0] ?? code);

export const unusedCodes = ({ locales, localesInEdit }: Locales): string[] =>
  LANGUAGE_CODES.filter((code) => !locales.includes(code) && !localesInEdit.includes(code));
