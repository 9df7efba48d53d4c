import { Fragment } from 'react';

import { Icon } from '../icons/Icon.tsx';
import { Checkbox } from '../inputs/Checkbox.tsx';
import { useKit } from '../kit.ts';
import { ReadableText } from '../stored/ReadableText.tsx';
import { CellContent, nameOf } from './CellContent.tsx';
import type { HeadCell, TableRow } from './rules.ts';
import { SortLabel } from './SortLabel.tsx';
import type { TableLayoutProps } from './TableLayoutProps.ts';

/** Shows each row as a block, for narrow windows. */
export function StackedTable(props: TableLayoutProps) {
  const { label, headCells, rows, filler, orderBy, order, onSort, selection } = props;
  const { t } = useKit();
  const columns = headCells.filter(({ mobileProps }) => mobileProps?.render);
  const sortColumns = columns.filter(({ sortable }) => sortable);
  // A press anywhere on a label reaches its box.
  const Block = selection ? 'label' : 'div';
  // The keys of glasses read rows by their controls, and rows without any as a text.
  const Rows = selection || columns.some(({ jsx }) => jsx) ? Fragment : ReadableText;
  return (
    <div className="stacked-table">
      {selection && (
        <label className="stacked-table-all">
          <Checkbox
            label={`${label} ${selection.summary}`}
            checked={selection.checked}
            indeterminate={selection.indeterminate}
            onChange={({ target }) => selection.toggleAll(target.checked)}
          />
          {t(selection.checked ? 'reusable.list.unselectAll' : 'reusable.list.selectAll')}
        </label>
      )}
      {sortColumns.length > 0 && (
        <fieldset className="stacked-table-sorting" aria-label={t('reusable.sort')}>
          <span>{t('reusable.sort')}</span>
          {sortColumns.map(({ id, label }) => (
            <SortLabel key={id} {...{ id, label, orderBy, order, onSort }} />
          ))}
        </fieldset>
      )}
      <Rows>
        <ul aria-label={label}>
          {rows.map((row) => (
            <li
              key={row.key}
              className={selection && selection.keys.has(row.key) ? 'is-selected' : undefined}
            >
              <Block>
                {selection && (
                  <Checkbox
                    label={nameOf(row)}
                    checked={selection.keys.has(row.key)}
                    onChange={() => selection.toggle(row.key)}
                  />
                )}
                <Values columns={columns.filter(({ jsx }) => !jsx)} row={row} />
                <Values columns={columns.filter(({ jsx }) => jsx)} row={row} />
              </Block>
            </li>
          ))}
        </ul>
      </Rows>
      {filler > 0 && (
        <div className="data-table-filler" style={{ height: filler }}>
          {rows.length === 0 && t('reusable.list.noDataFallback')}
        </div>
      )}
    </div>
  );
}

function Values({ columns, row }: { columns: readonly HeadCell[]; row: TableRow }) {
  // An icon beside nothing says nothing.
  const shown = columns.filter(({ id }) => row.data[id] !== '' && row.data[id] != null);
  if (shown.length === 0) return null;
  return (
    <div className={`stacked-table-values${shown[0]?.jsx ? ' are-elements' : ''}`}>
      {shown.map(({ id, label, mobileProps }) => (
        <span
          key={id}
          className={`${mobileProps?.isTitle ? 'is-title' : ''} ${mobileProps?.wrap ? 'may-share' : ''}`}
        >
          {mobileProps?.icon && <Icon name={mobileProps.icon} size={18} label={label} />}
          <CellContent value={row.data[id]} />
        </span>
      ))}
    </div>
  );
}
