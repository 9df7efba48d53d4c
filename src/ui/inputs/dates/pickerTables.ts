import {
  deDE,
  esES,
  faIR,
  frFR,
  hrHR,
  huHU,
  idID,
  itIT,
  jaJP,
  koKR,
  ptPT,
  ruRU,
  thTH,
  trTR,
  ukUA,
  viVN,
  zhCN,
  zhTW,
} from '@mui/x-date-pickers/locales';
import type { PickersLocaleText } from '@mui/x-date-pickers/locales';
import 'dayjs/locale/de';
import 'dayjs/locale/es';
import 'dayjs/locale/fa';
import 'dayjs/locale/fr';
import 'dayjs/locale/hr';
import 'dayjs/locale/hu';
import 'dayjs/locale/id';
import 'dayjs/locale/it';
import 'dayjs/locale/ja';
import 'dayjs/locale/ko';
import 'dayjs/locale/pt';
import 'dayjs/locale/ru';
import 'dayjs/locale/sl';
import 'dayjs/locale/th';
import 'dayjs/locale/tr';
import 'dayjs/locale/uk';
import 'dayjs/locale/vi';
import 'dayjs/locale/zh-cn';
import 'dayjs/locale/zh-tw';

type Pack = typeof deDE;

const textsOf = (pack: Pack): Partial<PickersLocaleText> =>
  pack.components.MuiLocalizationProvider.defaultProps.localeText;

/** The date library's name of each language, and the control kit's words: it has none in Slovenian. */
export const pickerTables: Record<string, [string, Partial<PickersLocaleText>?]> = {
  cn: ['zh-cn', textsOf(zhCN)],
  de: ['de', textsOf(deDE)],
  es: ['es', textsOf(esES)],
  fa: ['fa', textsOf(faIR)],
  fr: ['fr', textsOf(frFR)],
  hr: ['hr', textsOf(hrHR)],
  hu: ['hu', textsOf(huHU)],
  id: ['id', textsOf(idID)],
  it: ['it', textsOf(itIT)],
  ja: ['ja', textsOf(jaJP)],
  ko: ['ko', textsOf(koKR)],
  pt: ['pt', textsOf(ptPT)],
  ru: ['ru', textsOf(ruRU)],
  sl: ['sl'],
  th: ['th', textsOf(thTH)],
  tr: ['tr', textsOf(trTR)],
  tw: ['zh-tw', textsOf(zhTW)],
  uk: ['uk', textsOf(ukUA)],
  vi: ['vi', textsOf(viVN)],
};
