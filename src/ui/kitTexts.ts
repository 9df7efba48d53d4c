import { huHU, idID, type Localization } from '@mui/material/locale';
import type { TablePaginationProps } from '@mui/material/TablePagination';

/** The control kit's own texts (paging, rating, alerts …) by language; English ones need no table. */
export {
  zhCN as cn,
  deDE as de,
  esES as es,
  faIR as fa,
  frFR as fr,
  hrHR as hr,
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
} from '@mui/material/locale';

/** The kit leaves some paging in English, and has no Slovenian at all. */
const withPaging = (
  texts: Partial<TablePaginationProps>,
  { components }: Partial<Localization> = {},
): Localization => ({
  components: {
    ...components,
    MuiTablePagination: { defaultProps: { ...components?.MuiTablePagination?.defaultProps, ...texts } },
  },
});

export const hu = withPaging(
  { labelDisplayedRows: ({ from, to, count }) => `${from}–${to} / ${count}` },
  huHU,
);

export const id = withPaging(
  {
    labelDisplayedRows: ({ from, to, count }) => `${from}–${to} dari ${count}`,
    getItemAriaLabel: (type) => (type === 'next' ? 'Ke halaman berikutnya' : 'Ke halaman sebelumnya'),
  },
  idID,
);

export const sl = withPaging(
  {
    labelRowsPerPage: 'Vrstic na stran:',
    labelDisplayedRows: ({ from, to, count }) => `${from}–${to} od ${count}`,
    getItemAriaLabel: (type) => (type === 'next' ? 'Na naslednjo stran' : 'Na prejšnjo stran'),
  },
  {
    components: {
      MuiAutocomplete: {
        defaultProps: {
          clearText: 'Počisti',
          closeText: 'Zapri',
          openText: 'Odpri',
          loadingText: 'Nalaganje …',
          noOptionsText: 'Ni možnosti',
        },
      },
    },
  },
);
