import { useState } from 'react';

import { hasText } from '../../../../shared/rules/searchable.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { Checkbox } from '../../../../ui/inputs/Checkbox.tsx';
import { SearchBar } from '../../../../ui/inputs/SearchBar.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { useTexts } from '../../../app/useWidgets.ts';

import './deepMultiSelectList.css';

interface Row {
  id: string;
  title: string;
}

interface DeepMultiSelectListProps<Child> {
  header: string;
  entries: { id: string; title: string; children: Child[] }[];
  disabled: boolean;
  onChoose(child: Child): void;
}

/** Entries that fold open, to tick what they hold. */
export function DeepMultiSelectList<Child extends Row & { checked: boolean }>(
  props: DeepMultiSelectListProps<Child>,
) {
  const { header, entries, disabled, onChoose } = props;
  const t = useTexts();
  const [searchText, setSearchText] = useState('');
  const [open, setOpen] = useState<Record<string, boolean>>({});
  const found = entries.filter(({ title }) => hasText([title], searchText));

  return (
    <div className="deep-list">
      <h3>{header}</h3>
      <SearchBar value={searchText} onChange={setSearchText} />
      {found.length === 0 && <ListNotice icon="search_off" text={t('reusable.list.noDataFallback')} />}
      <ul>
        {found.map(({ id, title, children }) => {
          const isOpen = open[id] === true;
          const ticked = children.filter(({ checked }) => checked).length;
          return (
            <li key={id}>
              <button
                type="button"
                aria-expanded={isOpen}
                onClick={() => setOpen({ ...open, [id]: !isOpen })}
                vuzix-focus="true"
              >
                <span className="deep-list-title">{title}</span>
                {ticked > 0 && <small>{`${ticked} / ${children.length}`}</small>}
                <Icon name={isOpen ? 'expand_less' : 'expand_more'} />
              </button>
              {isOpen &&
                children.map((child) => (
                  <label key={child.id}>
                    <span className="deep-list-title">{child.title}</span>
                    <Checkbox
                      label={child.title}
                      checked={child.checked}
                      disabled={disabled}
                      onChange={() => onChoose(child)}
                    />
                  </label>
                ))}
            </li>
          );
        })}
      </ul>
    </div>
  );
}
