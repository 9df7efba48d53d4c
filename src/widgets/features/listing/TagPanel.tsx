import { useRef, useState, type KeyboardEvent } from 'react';

import { finderOf } from '../../../shared/rules/searchable.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { SearchBar } from '../../../ui/inputs/SearchBar.tsx';
import { useTexts } from '../../app/useWidgets.ts';

import './tagPanel.css';

export interface TagChoice {
  /** All tags of the list. */
  known: string[];
  chosen: string[];
  onChoose(tags: string[]): void;
}

const flipped = (tags: string[], tag: string) =>
  tags.includes(tag) ? tags.filter((other) => other !== tag) : [...tags, tag];

/** Takes the place of the filters, to choose among many tags. */
export function TagPanel({ known, chosen, onChoose, onClose }: TagChoice & { onClose(): void }) {
  const t = useTexts();
  const [searchText, setSearchText] = useState('');
  const list = useRef<HTMLUListElement>(null);
  const found = known.filter(finderOf(searchText));

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'ArrowDown') return;
    event.preventDefault();
    list.current?.querySelector('button')?.focus();
  }

  return (
    <div className="filter-list tag-panel">
      <button type="button" aria-expanded onClick={onClose} vuzix-focus="true">
        <Icon name="local_offer" />
        <span className="filter-text">{t('reusable.tag.tagFilter')}</span>
        <span className="filter-arrow">
          <Icon name="expand_more" />
        </span>
      </button>
      <SearchBar value={searchText} onChange={setSearchText} onKeyDown={onKeyDown} />
      {found.length === 0 && <p>{t('reusable.tag.fallback')}</p>}
      <ul ref={list}>
        {found.map((tag) => {
          const isChosen = chosen.includes(tag);
          return (
            <li key={tag}>
              <button
                type="button"
                aria-pressed={isChosen}
                onClick={() => onChoose(flipped(chosen, tag))}
                vuzix-focus="true"
              >
                <span className="filter-text">{tag}</span>
                {isChosen && <Icon name="check" />}
              </button>
            </li>
          );
        })}
      </ul>
    </div>
  );
}

/** A press on one takes it out of the choice. */
export function ChosenTags({ chosen, onChoose }: TagChoice) {
  if (chosen.length === 0) return null;
  return (
    <div className="chosen-tags">
      {chosen.map((tag) => (
        <button
          key={tag}
          type="button"
          aria-pressed
          onClick={() => onChoose(flipped(chosen, tag))}
          vuzix-focus="true"
        >
          <span>{tag}</span>
          <Icon name="cancel" size={18} />
        </button>
      ))}
    </div>
  );
}
