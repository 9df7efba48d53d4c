import { useState } from 'react';

import { hasText } from '../../../shared/rules/searchable.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { SearchBar } from '../../../ui/inputs/SearchBar.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import type { ConsoleView } from './views.ts';

interface ConsoleMenuProps {
  entries: ConsoleView[];
  active?: string;
  onChoose(id: string): void;
}

export function ConsoleMenu({ entries, active, onChoose }: ConsoleMenuProps) {
  const t = useTexts();
  const [query, setQuery] = useState('');
  const found = entries.filter(({ title }) => hasText([t(title)], query));
  return (
    <nav className="console-menu" aria-label={t('views.shell.label.menu')}>
      <SearchBar value={query} onChange={setQuery} placeholder={t('admin.label.searchSidenavigation')} />
      {found.map(({ id, icon, title }) => (
        <button
          key={id}
          type="button"
          aria-current={id === active ? 'page' : undefined}
          onClick={() => onChoose(id)}
          vuzix-focus="true"
        >
          <Icon name={icon} />
          {t(title)}
        </button>
      ))}
    </nav>
  );
}
