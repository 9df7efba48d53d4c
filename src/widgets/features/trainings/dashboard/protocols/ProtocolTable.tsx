import { ListNotice } from '../../../../../ui/notices/ListNotice.tsx';
import { DataTable, type DataTableProps } from '../../../../../ui/table/DataTable.tsx';
import type { HeadCell, TableRow } from '../../../../../ui/table/rules.ts';
import { useWidgetsState } from '../../../../app/useWidgets.ts';
import { column } from '../../tableColumn.ts';
import { viewSlice } from '../viewSlice.ts';

/** The column at the end of each row, for the button that opens more about it. */
export const buttonColumn = (label: string): HeadCell => ({
  ...column('actions', label, { wrap: true }),
  align: 'right',
  sortable: false,
  jsx: true,
});

interface ProtocolTableProps {
  label: string;
  /** As a `DataTable` takes it. */
  list?: string;
  columns: HeadCell[];
  rows: TableRow[];
  orderBy: string;
  /** Stands in the place of a table without rows. */
  fallback: string;
  onExport?(format: string, columns: readonly HeadCell[], rows: TableRow[]): void;
}

export function ProtocolTable(props: ProtocolTableProps) {
  const { label, list, columns, rows, orderBy, fallback, onExport } = props;
  const isExporting = useWidgetsState((state) => viewSlice.of(state).requestingExportProtocolData);
  if (rows.length === 0) return <ListNotice icon="search_off" text={fallback} />;
  const table: DataTableProps = {
    label,
    list,
    headCells: columns,
    rows,
    order: 'asc',
    orderBy,
    rowsPerPage: 5,
    rowsPerPageOptions: [5, 10, 25],
    showSearchbar: true,
    changeIfMobile: true,
  };
  if (!onExport) return <DataTable {...table} />;
  return (
    <DataTable
      {...table}
      possibleExportFormats={['PDF', 'CSV']}
      isExporting={isExporting}
      exportTableContent={(format, _label, headCells, left) => onExport(format, headCells, left)}
    />
  );
}
