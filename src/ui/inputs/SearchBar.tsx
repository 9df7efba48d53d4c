import { useRef, useState, type KeyboardEventHandler, type ReactNode } from 'react';

import { Icon } from '../icons/Icon.tsx';
import { IconButton } from '../icons/IconButton.tsx';
import { useKit } from '../kit.ts';
import { isComposing } from './isComposing.ts';

import './searchBar.css';

interface SearchBarProps {
  value: string;
  /** Gets the text without the blanks around it: phone keyboards write one behind each word. */
  onChange(text: string): void;
  onKeyDown?: KeyboardEventHandler<HTMLInputElement>;
  /** "Search" unless told. */
  placeholder?: string;
  /** The size of the symbols. The places to touch stay large. */
  size?: 'small' | 'medium' | 'large';
  /** Filters, which stand before the field. */
  children?: ReactNode;
  /** Offers the filters alone. */
  filterOnly?: boolean;
}

const symbolSizes = { small: 20, medium: 24, large: 28 };

/** A search field with a button that empties it. */
export function SearchBar(props: SearchBarProps) {
  const { value, onChange, onKeyDown, placeholder, size = 'medium', children, filterOnly = false } = props;
  const { t, isMobile, isVuzix } = useKit();
  const name = placeholder ?? t('instructions.main.input.search.label');
  const field = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState(value);
  const shown = typed.trim() === value ? typed : value;
  const change = (text: string) => {
    setTyped(text);
    if (text.trim() !== value) onChange(text.trim());
  };
  const clear = () => {
    change('');
    field.current?.focus();
  };
  const press: KeyboardEventHandler<HTMLInputElement> = (event) => {
    onKeyDown?.(event);
    // The results are there already; a phone's keyboard covers them.
    if (event.key === 'Enter' && isMobile && !isVuzix && !isComposing(event.nativeEvent))
      event.currentTarget.blur();
  };
  return (
    <div className="search-bar">
      {children}
      <div className={`search-bar-field${filterOnly ? ' filter-only' : ''}`}>
        <Icon name="search" size={symbolSizes[size]} />
        <input
          ref={field}
          type="search"
          enterKeyHint="search"
          aria-label={name}
          placeholder={name}
          value={shown}
          onChange={({ target }) => change(target.value)}
          onKeyDown={press}
          vuzix-focus="true"
        />
        {shown !== '' && (
          <IconButton
            icon="close"
            iconSize={symbolSizes[size]}
            label={t('general.button.reset')}
            onClick={clear}
          />
        )}
      </div>
    </div>
  );
}
