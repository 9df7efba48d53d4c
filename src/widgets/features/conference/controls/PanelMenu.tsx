import Menu, { type MenuProps } from '@mui/material/Menu';
import MenuItem, { type MenuItemProps } from '@mui/material/MenuItem';

import { Icon } from '../../../../ui/icons/Icon.tsx';

/** A menu of a drawer. It is drawn outside the drawer, and so needs a name of its own. */
export function PanelMenu({ label, ...props }: MenuProps & { label: string }) {
  return <Menu {...props} slotProps={{ paper: { role: 'region', 'aria-label': label } }} />;
}

/** An entry is high enough for gloves, and a long text wraps. */
export function MenuEntry({ icon, children, ...props }: MenuItemProps & { icon: string }) {
  return (
    <MenuItem {...props} sx={{ gap: 1.5, minHeight: { xs: 48, sm: 48 }, whiteSpace: 'normal' }}>
      <Icon name={icon} />
      {children}
    </MenuItem>
  );
}
