import MenuItem, { type MenuItemProps } from '@mui/material/MenuItem';

import { Icon } from '../../../../ui/Icon.tsx';

/** A line of a menu in a drawer: high enough for gloves, and a long text wraps. */
export function MenuEntry({ icon, children, ...props }: MenuItemProps & { icon: string }) {
  return (
    <MenuItem
      {...props}
      sx={{ gap: 1.5, minHeight: { xs: 48, sm: 48 }, whiteSpace: 'normal' }}
      vuzix-focus="true"
    >
      <Icon name={icon} />
      {children}
    </MenuItem>
  );
}
