import { write } from '../../shared/dates.ts';
import { loadCode } from '../../shared/loadCode.ts';
import { state, type State } from '../../shared/state.ts';
import { dateLocaleOf, fillPlaces, LANGUAGE_CODES, type ReadText } from '../../shared/texts/texts.ts';
import { loadKitLocale, type KitLocale } from '../../ui/loadKitLocale.ts';
import type english from '../texts/en.json';

/** A key that no text has reads as the empty text. */
export type TextTable = ReadText<typeof english>;

/** For records that name their texts. */
export type TextKey = keyof typeof english;

declare module '../../ui/kit.ts' {
  interface AppTexts {
    widgets: typeof english;
  }
}

type Texts = Record<string, string>;

/** One file a language, fetched when it is first asked for. */
const FILES = import.meta.glob<Texts>('../texts/*.json', { import: 'default' });

async function loadTexts(code: string): Promise<Texts> {
  const load = FILES[`../texts/${code}.json`];
  if (!load) throw new Error('Locale not supported.');
  return loadCode(load);
}

function tableOf(texts: Texts): TextTable {
  return (key, places) => fillPlaces(Object.hasOwn(texts, key) ? (texts[key] ?? '') : '', places);
}

const MONTHS = [
  'january',
  'february',
  'march',
  'april',
  'may',
  'june',
  'july',
  'august',
  'september',
  'october',
  'november',
  'december',
];
const DAYS = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];

/** The entry that `position` names, by its leading digits; the first for anything else. */
const pick = (names: string[], position: number | string) =>
  names[Number.parseInt(String(position), 10)] ?? names[0];

/** The first letters of a name. Where most names would then read the same, the language's own short one. */
function shorten(names: string[], name: string, length: number, ownShort: () => string): string {
  const beginnings = new Set(names.map((one) => one.slice(0, length)));
  return beginnings.size * 2 > names.length ? name.slice(0, length) : ownShort();
}

/** Keeps the app's language and its texts. */
export function createTranslationService(load = loadTexts) {
  const texts: State<TextTable> = state(tableOf({}));
  let language = 'en';
  let kitLocale: KitLocale = {};
  let requested = 0;
  let shown = 0;

  async function show(code: string, request: number): Promise<void> {
    if (!LANGUAGE_CODES.includes(code)) throw new Error('Locale not supported.');
    const [table, kit] = await Promise.all([load(code), loadKitLocale(code)]);
    // A table that was overtaken by a later request is dropped; a later request that fails overtakes none.
    if (request < shown) return;
    shown = request;
    language = code;
    kitLocale = kit;
    texts.set(tableOf(table));
  }

  const get = texts.get;
  const getTranslationMonth = (month: number | string) => get()(`general.date.month.${pick(MONTHS, month)}`);
  const getTranslationDay = (day: number | string) => get()(`general.date.day.${pick(DAYS, day)}`);

  /** A month or weekday in the language's own short form. */
  const writeShort = (date: Date, part: 'month' | 'weekday') =>
    write(date, dateLocaleOf(language), { [part]: 'short' });

  function writeDate(value: Date | number | string | undefined, isShort = false) {
    // A stored record may lack its date.
    const date = new Date(value ?? '');
    if (Number.isNaN(date.getTime())) return '';
    const dot = language === 'de' ? '.' : '';
    const month = getTranslationMonth(date.getMonth());
    const year = String(date.getFullYear());
    if (!isShort) return `${date.getDate()}${dot} ${month} ${year}`;
    const names = MONTHS.map((_, number) => getTranslationMonth(number));
    const shortMonth = shorten(names, month, 3, () => writeShort(date, 'month'));
    return `${date.getDate()}${dot} ${shortMonth} ${year.slice(-2)}`;
  }

  return {
    /** The current language's texts, for screens to watch. */
    texts,
    get,
    getLanguage: () => language,
    /** Changes the language once its texts are there. With `fallback`, English takes the place of a missing table. */
    async dynamicallyImportTranslations(code: string, { fallback = false } = {}): Promise<void> {
      const request = ++requested;
      try {
        await show(code, request);
      } catch (error) {
        if (!fallback) throw error;
        await show('en', request);
      }
    },
    getWithPlaceholder(key: TextKey, values: Record<string, unknown> = {}): string {
      const placeholders = Object.entries(values).map(([name, value]) => [`{${name}}`, value]);
      return get()(key, Object.fromEntries(placeholders));
    },
    getTranslationMonth,
    getTranslationDay,
    /** "March 2024". The tables have the names as dates bend them, which is wrong without a day in Slavic languages. */
    getMonthHeading(year: number, month: number): string {
      const date = new Date(year, month);
      const alone = write(date, dateLocaleOf(language), { month: 'long' });
      const isBent = /^(hr|ru|uk)$/.test(language);
      return `${isBent ? alone : getTranslationMonth(month)} ${year}`;
    },
    /** Two letters of the weekday, to stand above the day. */
    getShortDay(date: Date): string {
      const names = DAYS.map((_, number) => getTranslationDay(number));
      return shorten(names, getTranslationDay(date.getDay()), 2, () => writeShort(date, 'weekday'));
    },
    dateToString: (date?: Date | number | string) => writeDate(date),
    dateToStringShort: (date?: Date | number | string) => writeDate(date, true),
    getCodes: (): string[] => [...LANGUAGE_CODES],
    /** The best text of a record that holds one a language. */
    getTranslation: (record: Texts): string =>
      record[language] || record.en || Object.values(record).find(Boolean) || '',
    getInstructionLocale: ({ locales }: { locales: string[] }): string | undefined =>
      [language, 'en'].find((code) => locales.includes(code)) ?? locales[0],
    /** The control kit's own texts in the current language. */
    getControlKitLocale: () => kitLocale,
    addMissingLanguageCodes(record: Texts): void {
      for (const code of LANGUAGE_CODES) record[code] ??= '';
    },
  };
}

export type TranslationService = ReturnType<typeof createTranslationService>;
