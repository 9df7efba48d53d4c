import type { deDE, PickersLocaleText } from '@mui/x-date-pickers/locales';
import dayjs from 'dayjs';

import { forLanguage, localeOf, type LanguageCode } from '../../../shared/texts/texts.ts';

interface PickerLanguage {
  /** The name that the date library knows it by. */
  locale: string;
  texts?: Partial<PickersLocaleText>;
  formats: Formats;
}

/** How the calendar writes its month, and the chosen day beside its year. By itself it knows one order for all. */
interface Formats {
  month?: string;
  day?: string;
}

const FORMATS: Partial<Record<LanguageCode, Formats>> = {
  cn: { month: 'YYYY年M月', day: 'M月D日' },
  de: { day: 'D. MMM' },
  es: { month: 'MMMM [de] YYYY' },
  hr: { day: 'D. MMM' },
  hu: { month: 'YYYY. MMMM', day: 'MMM D.' },
  ja: { month: 'YYYY年M月', day: 'M月D日' },
  ko: { month: 'YYYY년 M월', day: 'M월 D일' },
  pt: { month: 'MMMM [de] YYYY' },
  sl: { day: 'D. MMM' },
  tw: { month: 'YYYY年M月', day: 'M月D日' },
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
  // Weeks begin on Monday in every language of the product. With a language's own words for AM and PM the library writes
  // afternoons that it can't read.
  Object.assign(dayjs.Ls[locale]!, { weekStart: 1, meridiem: undefined });
  return {
    locale,
    texts: table?.components.MuiLocalizationProvider.defaultProps.localeText,
    formats: { day: 'D MMM', ...forLanguage(FORMATS, code) },
  };
}

const languages = new Map<string, Promise<PickerLanguage>>();

/** The calendar's words in a language of the product. */
export function pickerLanguage(code: string): Promise<PickerLanguage> {
  const language = languages.get(code) ?? load(code);
  languages.set(code, language);
  return language;
}
