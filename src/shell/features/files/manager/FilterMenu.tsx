import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useState } from 'react';

import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';

import '../../../components/actionMenu.css';

interface FilterMenuProps<Name> {
  /** "Filter" unless told. */
  label?: string;
  /** The name and the words of each filter. The first one shows everything. */
  filters: [Name, string][];
  value: Name;
  onChange(name: Name): void;
}

export function FilterMenu<Name extends string>({ label, filters, value, onChange }: FilterMenuProps<Name>) {
  const t = useTexts();
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  return (
    <>
      <button
        type="button"
        className="bar-button"
        aria-haspopup="menu"
        aria-expanded={anchor !== null}
        onClick={({ currentTarget }) => setAnchor(currentTarget)}
        vuzix-focus="true"
      >
        <Icon name="filter_list" />
        {label ?? t('general.button.filter')}
      </button>
      {anchor && (
        <Menu open anchorEl={anchor} className="action-menu" onClose={() => setAnchor(null)}>
          {filters.map(([name, words], place) => (
            <MenuItem
              key={name}
              role="menuitemradio"
              aria-checked={name === value}
              selected={name === value}
              divider={place === 0}
              onClick={() => {
                setAnchor(null);
                onChange(name);
              }}
            >
              <Icon name={name === value ? 'check' : 'remove'} />
              {words}
            </MenuItem>
          ))}
        </Menu>
      )}
    </>
  );
}
