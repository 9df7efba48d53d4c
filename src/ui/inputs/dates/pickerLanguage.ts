import type { deDE, PickersLocaleText } from '@mui/x-date-pickers/locales';
import dayjs from 'dayjs';

import { forLanguage, localeOf, type LanguageCode } from '../../../shared/texts/texts.ts';

interface PickerLanguage {
  /** The name that the date library knows it by. */
  locale: string;
  texts?: Partial<PickersLocaleText>;
  /** How the calendar writes its month, and the chosen day above it. Without them it knows one order for all. */
  formats: { month?: string; day: string };
}

const MONTHS: Partial<Record<LanguageCode, string>> = {
  cn: 'YYYY年M月',
  es: 'MMMM [de] YYYY',
  hu: 'YYYY. MMMM',
  ja: 'YYYY年M月',
  ko: 'YYYY년 M월',
  pt: 'MMMM [de] YYYY',
  tw: 'YYYY年M月',
};

/** English words are the calendar's own. */
type Tables = Record<Exclude<LanguageCode, 'en' | 'sl'>, typeof deDE>;

async function load(code: string): Promise<PickerLanguage> {
  // The field still works without them.
  const tables: Partial<Tables> =
    code === 'en' ? {} : await import('./pickerTables.ts').then((all): Tables => all).catch(() => ({}));
  const table = forLanguage(tables, code);
  const name = localeOf(code).toLowerCase();
  const locale = name in dayjs.Ls ? name : 'en';
  // Weeks begin on Monday in every language of the product.
  dayjs.Ls[locale]!.weekStart = 1;
  return {
    locale,
    texts: table?.components.MuiLocalizationProvider.defaultProps.localeText,
    formats: { month: forLanguage(MONTHS, code), day: locale === 'en' ? 'D MMM YYYY' : 'll' },
  };
}

const languages = new Map<string, Promise<PickerLanguage>>();

/** The calendar's words in a language of the product. */
export function pickerLanguage(code: string): Promise<PickerLanguage> {
  const language = languages.get(code) ?? load(code);
  languages.set(code, language);
  return language;
}
