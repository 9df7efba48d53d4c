import type { ReactNode } from 'react';

import { Icon } from '../Icon.tsx';
import { IconButton } from '../IconButton.tsx';
import { useKit } from '../kit.ts';
import { DialogTitle } from './DialogTitle.tsx';

import './dialogBar.css';

export interface DialogBarProps {
  title: ReactNode;
  icon?: string;
  /** Buttons beside the way out. */
  tools?: ReactNode;
  onClose(): void;
}

/** The top of a dialog: its name, and the way out. */
export function DialogBar({ title, icon, tools, onClose }: DialogBarProps) {
  const { t } = useKit();
  return (
    <header className="dialog-bar">
      {icon && <Icon name={icon} />}
      <DialogTitle>{title}</DialogTitle>
      {tools}
      <IconButton icon="navigation:close" label={t('general.button.close')} onClick={() => onClose()} />
    </header>
  );
}
