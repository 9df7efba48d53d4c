import { use, useDeferredValue, type CSSProperties, type ReactNode } from 'react';

import { ListName, useBookmark } from '../../../ui/hooks/useBookmark.ts';
import { useRowsInSight } from '../../../ui/hooks/useRowsInSight.ts';
import { scaledToFont } from '../../../ui/hooks/useVisibleRows.ts';
import { useWindowSize } from '../../../ui/hooks/useWindowSize.ts';
import { SearchBar } from '../../../ui/inputs/SearchBar.tsx';
import { ListNotice } from '../../../ui/notices/ListNotice.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { PendingRecords } from './PendingRecords.tsx';
import { findRecords } from './search.ts';
import type { Records } from './useRecords.ts';

import '../pressArea.css';
import './recordList.css';

interface RecordListProps<Item> {
  list: Pick<Records<Item>, 'records'> & Partial<Records<Item>>;
  /** What to say, and to show, when there is none. */
  emptyText: string;
  emptyIcon: string;
  /** In px; on a narrow window rows stand higher, since their parts stand below each other. */
  rowHeight?: number;
  narrowRowHeight?: number;
  /** The search text, where somebody else needs it, too. */
  query?: string;
  onSearch?(text: string): void;
  /** Whether a search brings it; unless told, when any of its fields contains the text. */
  find?(record: Item, text: string): boolean;
  /** Filters, which stand before the search field. */
  filters?: ReactNode;
  hasSearch?: boolean;
  /** Names the columns, above the rows. */
  legend?: ReactNode;
  /** One row: a `li` with the class `record-row` and a key. */
  children(record: Item): ReactNode;
}

/** A list of any length with its search; it says when it is empty, on its way or failed. */
export function RecordList<Item extends object>(props: RecordListProps<Item>) {
  const { list, emptyText, emptyIcon, filters, hasSearch = true, legend, children } = props;
  const { records, isRefused, retry } = list;
  const { rowHeight = 72, narrowRowHeight = rowHeight } = props;
  const t = useTexts();
  const { view, change, entries } = useBookmark(use(ListName), { query: '' });
  const { query = view.query, onSearch = (text) => change({ query: text }), find } = props;
  const wanted = useDeferredValue(query);

  if (!Array.isArray(records)) return <PendingRecords {...{ records, isRefused, retry }} />;
  if (records.length === 0 && !filters) return <ListNotice icon={emptyIcon} text={emptyText} />;
  const found = find ? records.filter((record) => find(record, wanted)) : findRecords(records, wanted);
  return (
    <div ref={entries} className="record-list">
      {hasSearch && (
        <div className="record-list-search">
          <SearchBar value={query} onChange={onSearch} placeholder={t('directive.searchbar.placeholder')}>
            {filters}
          </SearchBar>
        </div>
      )}
      {legend}
      {found.length === 0 ? (
        <ListNotice icon="search_off" text={t('general.label.noMatches')} />
      ) : (
        <Rows records={found} {...{ rowHeight, narrowRowHeight, children }} />
      )}
    </div>
  );
}

type RowsProps<Item> = Required<Pick<RecordListProps<Item>, 'rowHeight' | 'narrowRowHeight' | 'children'>> & {
  records: Item[];
};

const GAP = 8;

function Rows<Item>({ records, rowHeight, narrowRowHeight, children }: RowsProps<Item>) {
  const { width } = useWindowSize();
  const height = scaledToFont(width < 600 ? narrowRowHeight : rowHeight);
  const { list, first, end, above, below } = useRowsInSight<HTMLUListElement>(records.length, height + GAP);
  const style = { '--row-height': `${height}px`, gap: GAP, paddingTop: above, paddingBottom: below };
  return (
    <ul ref={list} style={style as CSSProperties}>
      {records.slice(first, end).map(children)}
    </ul>
  );
}
