import {
  CN,
  DE,
  ES,
  FR,
  GB,
  HR,
  HU,
  ID,
  IR,
  IT,
  JP,
  KR,
  PT,
  RU,
  SI,
  TH,
  TR,
  TW,
  UA,
  VN,
} from 'country-flag-icons/string/3x2';

import { forLanguage, type LanguageCode } from '../../shared/texts/texts.ts';
import { Icon } from './Icon.tsx';

/** Languages have no flags; these are the ones that people look for. */
const flags: Record<LanguageCode, string> = {
  cn: CN,
  de: DE,
  en: GB,
  es: ES,
  fa: IR,
  fr: FR,
  hr: HR,
  hu: HU,
  id: ID,
  it: IT,
  ja: JP,
  ko: KR,
  pt: PT,
  ru: RU,
  sl: SI,
  th: TH,
  tr: TR,
  tw: TW,
  uk: UA,
  vi: VN,
};

/** The flag beside a language's name; decoration only. */
export function Flag({ code }: { code: string }) {
  const flag = forLanguage(flags, code);
  if (!flag) return <Icon name="action:language" />;
  return (
    <img
      src={`data:image/svg+xml,${encodeURIComponent(flag)}`}
      alt=""
      width={30}
      height={20}
      style={{ flex: 'none', borderRadius: 4, boxShadow: '0 0 0 1px rgba(var(--font-color), 0.2)' }}
    />
  );
}
