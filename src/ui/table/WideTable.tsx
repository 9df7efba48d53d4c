import { Checkbox } from '../inputs/Checkbox.tsx';
import { useKit } from '../kit.ts';
import { CellContent, nameOf } from './CellContent.tsx';
import { SortLabel } from './SortLabel.tsx';
import type { TableLayoutProps } from './TableLayoutProps.ts';

const directions = { asc: 'ascending', desc: 'descending' } as const;

export function WideTable(props: TableLayoutProps) {
  const { label, headCells, rows, filler, dense, orderBy, order, onSort, selection } = props;
  const { t } = useKit();
  return (
    <div className="data-table-scroller">
      <table aria-label={label} className={dense ? 'is-dense' : undefined}>
        <thead>
          <tr>
            {selection && (
              <td className="data-table-box">
                <Checkbox
                  label={`${label} ${selection.summary}`}
                  checked={selection.checked}
                  indeterminate={selection.indeterminate}
                  onChange={({ target }) => selection.toggleAll(target.checked)}
                />
              </td>
            )}
            {headCells.map(({ id, label, align, disablePadding, sortable }) => (
              <th
                key={id}
                scope="col"
                align={align === 'inherit' ? undefined : align}
                className={disablePadding ? 'no-padding' : undefined}
                aria-sort={id === orderBy && sortable ? directions[order] : undefined}
              >
                {sortable ? <SortLabel {...{ id, label, orderBy, order, onSort }} /> : label}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row) => (
            <tr
              key={row.key}
              className={selection && selection.keys.has(row.key) ? 'is-selected' : undefined}
              onClick={selection ? () => selection.toggle(row.key) : undefined}
            >
              {selection && (
                <td className="data-table-box">
                  <Checkbox label={nameOf(row)} checked={selection.keys.has(row.key)} />
                </td>
              )}
              {headCells.map(({ id, align }) => (
                <td key={id} align={align === 'inherit' ? undefined : align}>
                  <CellContent value={row.data[id]} />
                </td>
              ))}
            </tr>
          ))}
          {filler > 0 && (
            <tr className="data-table-filler" style={{ height: filler }}>
              <td colSpan={headCells.length + (selection ? 1 : 0)}>
                {rows.length === 0 && t('reusable.list.noDataFallback')}
              </td>
            </tr>
          )}
        </tbody>
      </table>
    </div>
  );
}
