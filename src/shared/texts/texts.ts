export const LANGUAGES = [
  { name: 'Deutsch', code: 'de' },
  { name: 'English', code: 'en' },
  { name: 'Español', code: 'es' },
  { name: 'Français', code: 'fr' },
  { name: 'Hrvatski', code: 'hr' },
  { name: 'Magyar', code: 'hu' },
  { name: 'Italiano', code: 'it' },
  { name: '한국어', code: 'ko' },
  { name: 'Português', code: 'pt' },
  { name: 'Русский язык', code: 'ru' },
  { name: 'Slovenski', code: 'sl' },
  { name: 'Tiếng Việt', code: 'vi' },
  { name: '中国', code: 'cn' },
  { name: '台灣', code: 'tw' },
  { name: 'Türkçe', code: 'tr' },
  { name: 'ไทย', code: 'th' },
  { name: 'Bahasa Indonesia', code: 'id' },
  { name: '日本', code: 'ja' },
  { name: 'Українська', code: 'uk' },
  { name: 'فارسی', code: 'fa' },
] as const;

/** By this type the compiler finds each table that lacks a new language. */
export type LanguageCode = (typeof LANGUAGES)[number]['code'];

/** What a table keeps for a language; nothing for a code that it doesn't have. */
export const forLanguage = <Value>(
  table: Partial<Record<LanguageCode, Value>>,
  code: string,
): Value | undefined => new Map<string, Value | undefined>(Object.entries(table)).get(code);

export const LANGUAGE_CODES: string[] = LANGUAGES.map(({ code }) => code).toSorted();

/** Two codes are the product's own; browsers know them by other names. */
const LOCALES: Record<string, string> = { cn: 'zh-CN', tw: 'zh-TW' };

export const localeOf = (code: string): string => LOCALES[code] ?? code;

/** For some languages browsers would use another calendar or other digits than the text tables do. */
const DATE_LOCALES: Record<string, string> = {
  fa: 'fa-u-ca-gregory-nu-latn',
  pt: 'pt-PT',
  th: 'th-u-ca-gregory',
};

/** The locale for the browser's date and number formats. */
export const dateLocaleOf = (code: string): string => DATE_LOCALES[code] ?? localeOf(code);

/** Who reads these scripts and regions of Chinese can hardly read the other one. */
const TRADITIONAL = ['hant', 'hk', 'mo', 'tw'];

/** The client's code for one of a browser's language tags, if it speaks that language. */
export function languageOfTag(tag: string): string | undefined {
  const [language = '', ...more] = tag.toLowerCase().split(/[-_]/);
  if (language === 'zh') return more.some((part) => TRADITIONAL.includes(part)) ? 'tw' : 'cn';
  return LANGUAGES.find(({ code }) => code === language && !LOCALES[code])?.code;
}

/** The first of the browser's languages that the client speaks, else English. */
export const preferredLanguage = (tags: readonly string[]): string =>
  tags.map(languageOfTag).find(Boolean) ?? 'en';

/** A value inside a text. In Persian it is a run of its own, or it would turn the order of what stands around it. */
const within = (text: string, value: unknown) =>
  /\p{Script=Arabic}/u.test(text) ? `\u2068${String(value)}\u2069` : String(value);

/** Removes the marks of reading direction, for names of files and other places that show no marks. */
export const withoutMarks = (text: string): string => text.replace(/[\u2068\u2069]/g, '');

/** "Kim has lost the connection.": a name and what is said of it. */
export const sayOf = (name: string, text: string): string => `${within(text, name)} ${text}`;

/** Writes "Kim: Hello" so that the name and the message each keep the order of their own script. */
export const quoteOf = (name: string, text: string): string => `${name}: ${within(name + text, text)}`;

/** Puts values in place of `{{name}}`, character by character; a placeholder without a value disappears. */
export function fillText(text: string, values: Record<string, unknown> = {}): string {
  return text.replace(/\{\{\s*([\w.]+)\s*\}\}/g, (_, name: string) => within(text, values[name] ?? ''));
}

/** Puts values in places that are written out, `{ '{0}': name }`, one after the other and as they are. */
export function fillPlaces(text: string, places: Record<string, unknown> = {}): string {
  return Object.entries(places).reduce(
    (filled, [place, value]) => filled.split(place).join(within(text, value)),
    text,
  );
}

/**
 * Checks the key of a text against a table: a whole key must be there. One that is put together, such as
 * `role.${name}`, must begin like one that is; what comes from outside isn't known before it runs.
 */
export type KnownKey<Table, Key extends string> = Key extends unknown
  ? [Extract<keyof Table, Key>] extends [never]
    ? keyof Table
    : Key
  : never;

/** Reads a text of the table and puts values in its places. */
export type ReadText<Table> = <Key extends string>(
  key: KnownKey<Table, Key>,
  values?: Record<string, unknown>,
) => string;
