import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useState } from 'react';

import { Icon } from '../../../ui/Icon.tsx';
import { IconButton } from '../../../ui/IconButton.tsx';

export interface Action {
  icon: string;
  text: string;
  isDisabled?: boolean;
  run(): unknown;
}

interface ActionMenuProps {
  label: string;
  /** Asked when the menu opens: what is allowed changes with time. */
  actions(): Action[];
}

export function ActionMenu({ label, actions }: ActionMenuProps) {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  return (
    <>
      <IconButton
        className="chat-menu-button"
        icon="more_vert"
        label={label}
        aria-haspopup="menu"
        aria-expanded={anchor !== null}
        onClick={({ currentTarget }) => setAnchor(currentTarget)}
      />
      {anchor && (
        <Menu open anchorEl={anchor} className="chat-actions" onClose={() => setAnchor(null)}>
          {actions().map(({ icon, text, isDisabled, run }) => (
            <MenuItem
              key={text}
              disabled={isDisabled}
              onClick={() => {
                setAnchor(null);
                run();
              }}
            >
              <Icon name={icon} />
              {text}
            </MenuItem>
          ))}
        </Menu>
      )}
    </>
  );
}
