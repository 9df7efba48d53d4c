import type { PickersLocaleText } from '@mui/x-date-pickers/locales';
import dayjs from 'dayjs';

export interface PickerLanguage {
  /** The name that the date library knows it by. */
  locale: string;
  texts?: Partial<PickersLocaleText>;
}

/** Weeks begin on Monday in every language of the product. */
function known(locale: string, texts?: PickerLanguage['texts']): PickerLanguage {
  const calendar = dayjs.Ls[locale];
  if (calendar) calendar.weekStart = 1;
  return { locale, texts };
}

async function load(code: string): Promise<PickerLanguage> {
  if (code !== 'en') {
    try {
      const { pickerTables } = await import('./pickerTables.ts');
      const table = pickerTables[code];
      if (table) return known(...table);
    } catch {
      // The field still works without them.
    }
  }
  return known('en');
}

const languages = new Map<string, Promise<PickerLanguage>>();

/** The calendar's words in a language of the product. */
export function pickerLanguage(code: string): Promise<PickerLanguage> {
  const language = languages.get(code) ?? load(code);
  languages.set(code, language);
  return language;
}
