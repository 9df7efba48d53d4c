import { useEffect, useMemo, useState, type FocusEvent, type ReactNode } from 'react';

import { compareNames } from '../../shared/rules/compareNames.ts';
import { hasText } from '../../shared/rules/searchable.ts';
import { useVisibleRows, scaledToFont } from '../hooks/useVisibleRows.ts';
import { useKit } from '../kit.ts';
import { Checkbox } from './Checkbox.tsx';
import { moveFocus } from './moveFocus.ts';
import { SearchBar } from './SearchBar.tsx';
import { SelectList, type SelectListItem } from './SelectList.tsx';

import './multiSelectList.css';

export interface MultiSelectEntry<Content extends object> {
  id: string;
  title: string;
  subtitle?: string;
  /** A picture before the texts. */
  avatar?: { alt: string; src: string; onClick?(): void } | null;
  /** Takes its place when there is none. */
  icon?: ReactNode;
  disabled?: boolean;
  /** What `onChange` gets a copy of. */
  content: Content;
}

interface MultiSelectListProps<Content extends object> {
  content: readonly MultiSelectEntry<Content>[];
  /** Ids of the entries with a tick; the caller keeps them. */
  selected: readonly string[];
  onChange(content: Content): void;
  header?: string;
  renderFilter?: boolean;
  filterOptions?: readonly SelectListItem[];
  selectedFilter?: SelectListItem;
  onFilterChange?(id: string): void;
  placeholder?: string;
  /** In px, however many entries there are. */
  height?: number;
  /** False lets the list be as low as its entries. */
  minHeight?: boolean;
  hideBorder?: boolean;
  disabled?: boolean;
}

const DEFAULT_HEIGHT = 408;
const ROW_HEIGHT = scaledToFont(64);

/** Entries whose title or subtitle has the text in it, by title. */
const search = <Entry extends { title: string; subtitle?: string }>(
  entries: readonly Entry[],
  text: string,
) =>
  entries
    .filter(({ title, subtitle }) => hasText([title, subtitle], text))
    .toSorted((one, other) => compareNames(one.title, other.title));

/** Several choices of many: a list to search, with a box for each entry. */
export function MultiSelectList<Content extends object>(props: MultiSelectListProps<Content>) {
  const { content, selected, header, filterOptions, selectedFilter, onFilterChange, placeholder } = props;
  const { t } = useKit();
  const [searchText, setSearchText] = useState('');
  const found = useMemo(() => search(content, searchText), [content, searchText]);
  const height = props.height && props.height > 0 ? props.height : DEFAULT_HEIGHT;
  const chosen = new Set(selected);

  return (
    <div
      className={`multi-select-list${props.hideBorder ? '' : ' has-border'}`}
      style={{ maxHeight: height, minHeight: props.height || props.minHeight !== false ? height : undefined }}
    >
      <div className="multi-select-list-head">
        {header && <h2>{header}</h2>}
        {props.renderFilter && filterOptions && selectedFilter && (
          <SelectList
            dense
            icon="groups"
            items={filterOptions}
            selectedItem={selectedFilter}
            onSelect={({ id }) => onFilterChange?.(id)}
          />
        )}
        <SearchBar
          value={searchText}
          onChange={setSearchText}
          placeholder={placeholder || t('reusable.input.search.label')}
        />
      </div>
      {found.length === 0 ? (
        <p>{t('reusable.list.noDataFallback')}</p>
      ) : (
        <Rows
          key={`${selectedFilter?.id} ${searchText}`}
          entries={found}
          height={height}
          disabled={props.disabled}
        >
          {(entry, isStop) => (
            <Row
              key={entry.id}
              isStop={isStop}
              entry={entry}
              isChosen={chosen.has(entry.id)}
              disabled={props.disabled || entry.disabled}
              onChange={() => props.onChange({ ...entry.content })}
            />
          )}
        </Rows>
      )}
    </div>
  );
}

interface RowsProps<Entry extends { id: string; disabled?: boolean }> {
  entries: readonly Entry[];
  height: number;
  /** Without a box to focus, keys scroll the list itself. */
  disabled?: boolean;
  children(entry: Entry, isStop: boolean): ReactNode;
}

/** Remounted for each search and filter, so it starts at the top. */
function Rows<Entry extends { id: string; disabled?: boolean }>({
  entries,
  height,
  disabled,
  children,
}: RowsProps<Entry>) {
  const { updateKeyFocus } = useKit();
  const { first, end, above, below, onScroll } = useVisibleRows(entries.length, ROW_HEIGHT, height);
  useEffect(updateKeyFocus, [updateKeyFocus, entries, first, end]);
  // Tab leads to one box and then out of the list; the arrows lead to the others.
  const [last, setLast] = useState<string>();
  const drawn = entries.slice(first, end);
  const stop = drawn.find(({ id }) => id === last) ?? drawn.find((entry) => !entry.disabled);
  const noteStop = ({ target, currentTarget }: FocusEvent<HTMLElement>) => {
    const row = [...currentTarget.children].findIndex((child) => child.contains(target));
    // The first child is the room above.
    if (target.matches('.checkbox')) setLast(drawn[row - 1]?.id);
  };
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex, jsx-a11y/no-noninteractive-element-interactions -- it scrolls, and hears the keys of its boxes
    <ul onScroll={onScroll} tabIndex={disabled ? 0 : undefined} onFocus={noteStop} onKeyDown={moveFocus}>
      <li aria-hidden style={{ height: above }} />
      {drawn.map((entry) => children(entry, entry === stop))}
      <li aria-hidden style={{ height: below }} />
    </ul>
  );
}

interface RowProps {
  isStop: boolean;
  entry: MultiSelectEntry<object>;
  isChosen: boolean;
  disabled?: boolean;
  onChange(): void;
}

function Row({ entry, isStop, isChosen, disabled, onChange }: RowProps) {
  const { title, subtitle, avatar, icon } = entry;
  // A press beside a picture, which may do something of its own, chooses nothing.
  const Line = avatar || icon ? 'div' : 'label';
  return (
    <li>
      <Line className={`multi-select-list-row${disabled ? ' is-disabled' : ''}`}>
        {avatar ? (
          <Avatar {...avatar} />
        ) : (
          icon && <span className="multi-select-list-item-avatar">{icon}</span>
        )}
        <span className="multi-select-list-texts">
          <span title={title}>{title}</span>
          {subtitle && <small title={subtitle}>{subtitle}</small>}
        </span>
        <Checkbox
          label={[title, subtitle].filter(Boolean).join(', ')}
          checked={isChosen}
          disabled={disabled}
          tabIndex={isStop ? 0 : -1}
          onChange={onChange}
        />
      </Line>
    </li>
  );
}

function Avatar({ alt, src, onClick }: { alt: string; src: string; onClick?(): void }) {
  if (!onClick) return <img className="multi-select-list-item-avatar" alt={alt} src={src} />;
  return (
    <button type="button" className="multi-select-list-item-avatar" onClick={onClick} vuzix-focus="true">
      <img alt={alt} src={src} />
    </button>
  );
}
