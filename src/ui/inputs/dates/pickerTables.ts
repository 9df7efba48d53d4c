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

/** The calendar's words by language; it has none in Slovenian. */
export {
  zhCN as cn,
  deDE as de,
  esES as es,
  faIR as fa,
  frFR as fr,
  hrHR as hr,
  huHU as hu,
  idID as id,
  itIT as it,
  jaJP as ja,
  koKR as ko,
  ptPT as pt,
  ruRU as ru,
  thTH as th,
  trTR as tr,
  zhTW as tw,
  ukUA as uk,
  viVN as vi,
} from '@mui/x-date-pickers/locales';
