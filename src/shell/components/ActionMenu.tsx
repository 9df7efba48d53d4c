import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useState } from 'react';

import { Icon } from '../../ui/icons/Icon.tsx';
import { IconButton } from '../../ui/icons/IconButton.tsx';

import './actionMenu.css';

export interface Action {
  icon: string;
  text: string;
  isDisabled?: boolean;
  /** A link opens in a window of its own. */
  href?: string;
  run?(): unknown;
}

/** An entry under which further ones open. */
export interface ActionGroup extends Pick<Action, 'icon' | 'text'> {
  actions: Action[];
}

interface ActionMenuProps {
  label: string;
  /** Three dots unless told. */
  icon?: string;
  className?: string;
  disabled?: boolean;
  /** Asked when the menu opens: what is allowed changes with time. */
  actions(): (Action | ActionGroup)[];
}

export function ActionMenu({
  label,
  icon = 'more_vert',
  className = '',
  disabled,
  actions,
}: ActionMenuProps) {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const [openGroup, setOpenGroup] = useState<string>();

  function close() {
    setAnchor(null);
    setOpenGroup(undefined);
  }

  const item = ({ icon, text, isDisabled, href, run }: Action, isInGroup = false) => (
    <MenuItem
      key={text}
      {...(href && { component: 'a', href, target: '_blank', rel: 'noopener noreferrer' })}
      className={isInGroup ? 'is-in-group' : undefined}
      disabled={isDisabled}
      onClick={() => {
        close();
        run?.();
      }}
    >
      <Icon name={icon} />
      {text}
    </MenuItem>
  );

  function group({ icon, text, actions: inside }: ActionGroup) {
    const isOpen = openGroup === text;
    return [
      <MenuItem key={text} aria-expanded={isOpen} onClick={() => setOpenGroup(isOpen ? undefined : text)}>
        <Icon name={icon} />
        {text}
        <Icon name={isOpen ? 'expand_less' : 'expand_more'} className="action-menu-arrow" />
      </MenuItem>,
      ...(isOpen ? inside.map((action) => item(action, true)) : []),
    ];
  }

  return (
    <>
      <IconButton
        className={`action-menu-button ${className}`}
        icon={icon}
        label={label}
        disabled={disabled}
        aria-haspopup="menu"
        aria-expanded={anchor !== null}
        onClick={({ currentTarget }) => setAnchor(currentTarget)}
      />
      {anchor && (
        <Menu
          open
          anchorEl={anchor}
          className="action-menu"
          onClose={close}
          // Placed anew whenever it is drawn: an opened group must not grow out of the window.
          action={(menu) => menu?.updatePosition()}
        >
          {actions().flatMap((entry) => ('actions' in entry ? group(entry) : item(entry)))}
        </Menu>
      )}
    </>
  );
}
