import DialogTitle from '@mui/material/DialogTitle';

import { Icon } from '../../ui/Icon.tsx';
import { useShell } from '../core/useShell.ts';

import './dialogBar.css';

interface DialogBarProps {
  title: string;
  closeLabel: string;
  onClose(): void;
}

/** The top of a dialog: its name, and the way out. */
export function DialogBar({ title, closeLabel, onClose }: DialogBarProps) {
  const { platform } = useShell();
  return (
    <header className="dialog-bar">
      <DialogTitle sx={{ flex: 1, minWidth: 0, padding: 0, overflowWrap: 'anywhere' }}>{title}</DialogTitle>
      <button
        type="button"
        className="icon-button"
        aria-label={closeLabel}
        title={closeLabel}
        onClick={onClose}
        vuzix-focus="true"
      >
        <Icon name="navigation:close" />
        {platform.hmt1 && <span>{closeLabel}</span>}
      </button>
    </header>
  );
}
