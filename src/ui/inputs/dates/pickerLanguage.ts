import type { deDE, PickersLocaleText } from '@mui/x-date-pickers/locales';
import dayjs from 'dayjs';

import { localeOf } from '../../../shared/texts/texts.ts';

interface PickerLanguage {
  /** The name that the date library knows it by. */
  locale: string;
  texts?: Partial<PickersLocaleText>;
}

type Tables = Record<string, typeof deDE | undefined>;

async function load(code: string): Promise<PickerLanguage> {
  // The field still works without them.
  const tables: Tables = code === 'en' ? {} : await import('./pickerTables.ts').catch(() => ({}));
  const name = localeOf(code).toLowerCase();
  const locale = name in dayjs.Ls ? name : 'en';
  // Weeks begin on Monday in every language of the product.
  dayjs.Ls[locale]!.weekStart = 1;
  return { locale, texts: tables[code]?.components.MuiLocalizationProvider.defaultProps.localeText };
}

const languages = new Map<string, Promise<PickerLanguage>>();

/** The calendar's words in a language of the product. */
export function pickerLanguage(code: string): Promise<PickerLanguage> {
  const language = languages.get(code) ?? load(code);
  languages.set(code, language);
  return language;
}
