import { write, writeDate, writeMonth, writeShortDate } from '../../shared/dates.ts';
import { loadCode } from '../../shared/loadCode.ts';
import { state, type State } from '../../shared/state.ts';
import { dateLocaleOf, fillPlaces, LANGUAGE_CODES, type ReadText } from '../../shared/texts/texts.ts';
import { loadKitLocale, type KitLocale } from '../../ui/loadKitLocale.ts';
import type english from '../texts/en.json';

/** A key that no text has reads as the empty text. */
export type TextTable = ReadText<typeof english>;

/** The key of a text, for records that name their texts. */
export type TextKey = keyof typeof english;

declare module '../../ui/kit.ts' {
  interface AppTexts {
    widgets: typeof english;
  }
}

type Texts = Record<string, string>;

/** An emptied editor leaves its markup behind. */
export const saysSomething = (text?: string | null) =>
  /\S/.test((text ?? '').replace(/<(?!img|video|iframe)[^>]*>|&nbsp;/gi, ''));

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

  /**
   * The best text of a record that holds one a language, and the language of that text: `wanted`, the reader's own,
   * English, or the first there is.
   */
  function getWritten(record: Texts, wanted = language): { text: string; locale: string } {
    const written = [wanted, language, 'en', ...Object.keys(record)].find((code) =>
      saysSomething(record[code]),
    );
    return { text: record[written ?? ''] ?? '', locale: written ?? wanted };
  }

  /** "5 Apr 24" in English and German, which stay clear without the whole year. */
  function dateToStringShort(value?: Date | number | string): string {
    const date = new Date(value ?? '');
    if (Number.isNaN(date.getTime())) return '';
    if (language !== 'en' && language !== 'de') return writeShortDate(date, language);
    const day = `${date.getDate()}${language === 'de' ? '.' : ''}`;
    return `${day} ${getTranslationMonth(date.getMonth())?.slice(0, 3)} ${String(date.getFullYear()).slice(-2)}`;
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
    /** "March 2024". */
    getMonthHeading: (year: number, month: number): string => writeMonth(new Date(year, month), language),
    /** Two letters of the weekday, to stand above the day. */
    getShortDay(date: Date): string {
      const beginnings = DAYS.map((_, number) => getTranslationDay(number).slice(0, 2));
      // Where two days would then read the same, as in Indonesian or Turkish, the language has short names of its own.
      return new Set(beginnings).size === beginnings.length
        ? beginnings[date.getDay()]!
        : write(date, dateLocaleOf(language), { weekday: 'short' });
    },
    /** "5 April 2024"; nothing for a stored record that lacks its date. */
    dateToString: (date?: Date | number | string) => writeDate(new Date(date ?? ''), language),
    dateToStringShort,
    getCodes: (): string[] => [...LANGUAGE_CODES],
    getWritten,
    getTranslation: (record: Texts): string => getWritten(record).text,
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
