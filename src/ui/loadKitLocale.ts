import type { Localization } from '@mui/material/locale';

import { loadCode } from '../shared/loadCode.ts';
import { forLanguage, type LanguageCode } from '../shared/texts/texts.ts';

export type KitLocale = Partial<Localization>;

/** The control kit's own texts in a language. English ones are part of its code. */
export async function loadKitLocale(code: string): Promise<KitLocale> {
  if (code === 'en') return {};
  const locales: Record<Exclude<LanguageCode, 'en'>, KitLocale> = await loadCode(
    () => import('./kitTexts.ts'),
  );
  return forLanguage(locales, code) ?? {};
}
