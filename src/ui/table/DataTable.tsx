import TablePagination from '@mui/material/TablePagination';
import { useEffect, useMemo, useRef, useState } from 'react';

import { useBookmark } from '../hooks/useBookmark.ts';
import { useWindowSize } from '../hooks/useWindowSize.ts';
import { useKit } from '../kit.ts';
import { PageButtons, PageChoice } from './PageButtons.tsx';
import {
  haveSameKeys,
  searchRows,
  sortRows,
  writeDates,
  type HeadCell,
  type Order,
  type TableRow,
} from './rules.ts';
import { StackedTable } from './StackedTable.tsx';
import type { Selection, TableLayoutProps } from './TableLayoutProps.ts';
import { TableToolbar } from './TableToolbar.tsx';
import { WideTable } from './WideTable.tsx';

import './dataTable.css';

/** Below this width of the window, rows become blocks. */
const NARROW = 768;

const marked = { 'vuzix-focus': 'true' } as const;

interface Selectable {
  isSelectable: true;
  /** Keys of the selected rows; the caller keeps them. */
  selected: readonly string[];
  onSelect(keys: string[]): void;
}

interface Exportable {
  /** Names such as "CSV"; each an entry of the export menu. */
  possibleExportFormats: readonly string[];
  /** Gets all rows that the search leaves, as they are sorted, with dates as texts. */
  exportTableContent(format: string, label: string, headCells: readonly HeadCell[], rows: TableRow[]): void;
  /** A file is being made. */
  isExporting?: boolean | undefined;
}

export type DataTableProps = {
  label: string;
  /** The name by which people find the table as they left it, after a call for example. Without it, it begins anew. */
  list?: string;
  headCells: readonly HeadCell[];
  rows: readonly TableRow[];
  /** The first sorting; a column that the rows don't have leaves their own order. */
  order: Order;
  orderBy: string;
  dense?: boolean;
  /** The first page size. */
  rowsPerPage: number;
  rowsPerPageOptions: number[];
  changeIfMobile?: boolean;
  /** Whether any page can be chosen, for tables of many pages. */
  hasPageChoice?: boolean;
  /** Set for a list that changes while somebody reads it: the page stays, and a few rows take no more room. */
  isLive?: boolean;
  showSearchbar?: boolean;
} & (Selectable | { isSelectable?: false }) &
  (Exportable | { possibleExportFormats?: undefined });

/** "All" are the rows that the search leaves: what nobody sees stays as it is. */
function selectionIn(rows: readonly TableRow[], { selected, onSelect }: Selectable): Selection {
  const keys = new Set(selected);
  const shown = rows.map(({ key }) => key);
  const count = shown.filter((key) => keys.has(key)).length;
  return {
    keys,
    checked: count > 0 && count === shown.length,
    indeterminate: count > 0 && count < shown.length,
    summary: `${count} / ${shown.length}`,
    toggle: (key) => onSelect(keys.has(key) ? selected.filter((one) => one !== key) : [...selected, key]),
    toggleAll: (all) =>
      onSelect(all ? [...new Set([...selected, ...shown])] : selected.filter((key) => !shown.includes(key))),
  };
}

/** Rows under columns: sorted, searched, paged, and selected where the caller keeps a selection. */
export function DataTable(props: DataTableProps) {
  const { label, headCells, rows, dense = false, rowsPerPageOptions } = props;
  const { dateToString, updateKeyFocus } = useKit();
  const isNarrow = useWindowSize().width < NARROW && props.changeIfMobile === true;
  const { view: left, keep } = useBookmark(props.list ?? '', {
    sorting: { orderBy: props.orderBy, order: props.order },
    rowsPerPage: props.rowsPerPage,
    searchText: '',
    page: 0,
  });
  const [sorting, setSorting] = useState(left.sorting);
  // The sizes on offer may be others by now.
  const [rowsPerPage, setRowsPerPage] = useState(
    rowsPerPageOptions.includes(left.rowsPerPage) ? left.rowsPerPage : props.rowsPerPage,
  );
  const [searchText, setSearchText] = useState(left.searchText);
  const [page, setPage] = useState(left.page);
  useEffect(
    () => keep({ sorting, rowsPerPage, searchText, page }),
    [keep, sorting, rowsPerPage, searchText, page],
  );
  const top = useRef<HTMLDivElement>(null);

  const [pagedRows, setPagedRows] = useState(rows);
  if (rows !== pagedRows) {
    setPagedRows(rows);
    if (!props.isLive && !haveSameKeys(rows, pagedRows)) setPage(0);
  }

  // Sorted first: a key press only has to search.
  const sorted = useMemo(() => sortRows(rows, sorting.orderBy, sorting.order), [rows, sorting]);
  // A narrow window has no search field, and so no way to end a search.
  const sought = isNarrow ? '' : searchText;
  const displayed = useMemo(() => searchRows(sorted, sought), [sorted, sought]);
  const lastPage = Math.max(0, Math.ceil(displayed.length / rowsPerPage) - 1);
  if (page > lastPage) setPage((next) => Math.min(next, lastPage));
  const shown = displayed.slice(page * rowsPerPage, (page + 1) * rowsPerPage);
  const places = props.isLive ? Math.min(rowsPerPage, displayed.length) : rowsPerPage;

  useEffect(updateKeyFocus, [updateKeyFocus, displayed, page, rowsPerPage, isNarrow]);

  const layout: TableLayoutProps = {
    label,
    headCells,
    rows: shown,
    filler: (places - shown.length) * (dense ? 33 : 53),
    dense,
    ...sorting,
    onSort: (id) =>
      setSorting(({ orderBy, order }) => ({
        orderBy: id,
        order: orderBy === id && order === 'asc' ? 'desc' : 'asc',
      })),
    selection: props.isSelectable && selectionIn(displayed, props),
  };

  return (
    <div className="data-table">
      <div ref={top} />
      <TableToolbar
        title={props.isSelectable ? `${label} (${props.selected.length})` : label}
        searchText={searchText}
        onSearch={
          props.showSearchbar && !isNarrow
            ? (text) => {
                setSearchText(text);
                setPage(0);
              }
            : undefined
        }
        exportFormats={props.possibleExportFormats}
        isExporting={props.possibleExportFormats && props.isExporting}
        onExport={(format) =>
          props.possibleExportFormats &&
          props.exportTableContent(format, label, headCells, writeDates(displayed, dateToString))
        }
      />
      {isNarrow ? <StackedTable {...layout} /> : <WideTable {...layout} />}
      <TablePagination
        component="div"
        className="data-table-pager"
        ActionsComponent={props.hasPageChoice ? PageChoice : PageButtons}
        count={displayed.length}
        page={page}
        onPageChange={(_, next) => {
          setPage(next);
          // A page is read from its top.
          top.current?.scrollIntoView({ block: 'nearest' });
        }}
        rowsPerPage={rowsPerPage}
        rowsPerPageOptions={isNarrow ? [] : rowsPerPageOptions}
        onRowsPerPageChange={({ target }) => {
          setRowsPerPage(Number.parseInt(target.value, 10));
          setPage(0);
        }}
        slotProps={{
          select: {
            SelectDisplayProps: marked,
            MenuProps: {
              slotProps: { transition: { onEntered: updateKeyFocus, onExited: updateKeyFocus } },
            },
          },
          menuItem: { sx: { '&&': { minHeight: 48 } } },
        }}
      />
    </div>
  );
}
