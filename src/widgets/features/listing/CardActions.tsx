import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useState, type CSSProperties } from 'react';

import { Icon } from '../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../ui/icons/IconButton.tsx';

import './cardActions.css';

interface Action<Name extends string> {
  name: Name;
  icon: string;
  label: string;
  /** Its words in a menu, and under the mouse. */
  words?: string;
}

interface CardActionsProps<Name extends string> {
  /** Names the button that opens them. */
  label: string;
  actions: Action<Name>[];
  onChoose(name: Name): void;
}

/** A row of round buttons that folds out over a card's picture. */
export function CardActionRow<Name extends string>({ label, actions, onChoose }: CardActionsProps<Name>) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <IconButton
        icon={isOpen ? 'close' : 'more_vert'}
        label={label}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      />
      <div className="card-actions" inert={!isOpen} aria-hidden={!isOpen}>
        {actions.map(({ name, icon, label, words }, place) => (
          <IconButton
            key={name}
            icon={icon}
            label={label}
            title={words}
            style={{ '--place': place } as CSSProperties}
            onClick={() => onChoose(name)}
          />
        ))}
      </div>
    </>
  );
}

/** The same for a narrow card. */
export function CardActionMenu<Name extends string>({ label, actions, onChoose }: CardActionsProps<Name>) {
  const [button, setButton] = useState<HTMLElement | null>(null);
  const choose = (name: Name) => {
    setButton(null);
    onChoose(name);
  };
  return (
    <>
      <IconButton
        icon="more_vert"
        label={label}
        aria-haspopup="menu"
        aria-expanded={button !== null}
        onClick={(event) => setButton(event.currentTarget)}
      />
      <Menu
        id="menu-card"
        open={button !== null}
        anchorEl={button}
        anchorOrigin={{ vertical: 'top', horizontal: 'right' }}
        transformOrigin={{ vertical: 'top', horizontal: 'right' }}
        onClose={() => setButton(null)}
      >
        {actions.map(({ name, icon, label, words }) => (
          <MenuItem key={name} sx={{ '&&': { gap: 1.5, minHeight: 48 } }} onClick={() => choose(name)}>
            <Icon name={icon} />
            {words ?? label}
          </MenuItem>
        ))}
      </Menu>
    </>
  );
}
