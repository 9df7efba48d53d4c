import type { Localization } from '@mui/material/locale';

import { loadCode } from '../../shared/loadCode.ts';
import { state, type State } from '../../shared/state.ts';
import { fillPlaces, LANGUAGE_CODES, type ReadText } from '../../shared/texts.ts';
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

type KitLocale = Partial<Localization>;

async function loadKitLocale(code: string): Promise<KitLocale> {
  if (code === 'en') return {};
  const locales: Record<string, KitLocale> = await loadCode(() => import('./kitTexts.ts'));
  return locales[code] ?? {};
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

  const writeDate = (
    value: Date | number | string,
    month: (name: string) => string,
    year: (full: string) => string,
  ) => {
    const date = new Date(value);
    const dot = language === 'de' ? '.' : '';
    const monthName = month(getTranslationMonth(date.getMonth()));
    return `${date.getDate()}${dot} ${monthName} ${year(String(date.getFullYear()))}`;
  };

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
    dateToString: (date: Date | number | string) => writeDate(date, String, String),
    dateToStringShort: (date: Date | number | string) =>
      writeDate(
        date,
        (month) => month.slice(0, 3),
        (year) => year.slice(-2),
      ),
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
