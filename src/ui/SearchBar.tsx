import { useRef } from 'react';
import type { KeyboardEventHandler } from 'react';

import { Icon } from './Icon.tsx';
import { useKit } from './kit.ts';

import './searchBar.css';

export interface SearchBarProps {
  value: string;
  onChange(text: string): void;
  onKeyDown?: KeyboardEventHandler<HTMLInputElement>;
  placeholder: string;
}

/** A search field with a button that empties it. */
export function SearchBar({ value, onChange, onKeyDown, placeholder }: SearchBarProps) {
  const { t } = useKit();
  const field = useRef<HTMLInputElement>(null);
  const clear = () => {
    onChange('');
    field.current?.focus();
  };
  return (
    <div className="search-bar">
      <Icon name="search" />
      <input
        ref={field}
        type="search"
        enterKeyHint="search"
        aria-label={placeholder}
        placeholder={placeholder}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={onKeyDown}
      />
      {value !== '' && (
        <button type="button" aria-label={t('general.button.reset')} onClick={clear}>
          <Icon name="close" />
        </button>
      )}
    </div>
  );
}
