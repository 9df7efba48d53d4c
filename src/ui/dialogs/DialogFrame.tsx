import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import type { ReactNode } from 'react';

import { Icon } from '../Icon.tsx';
import { useKit } from '../kit.ts';

import './dialogFrame.css';

export interface DialogFrameProps {
  title: ReactNode;
  icon?: string;
  onClose(): void;
  /** Buttons beside the way out. */
  tools?: ReactNode;
  /** The answers, at the bottom. */
  actions?: ReactNode;
  children: ReactNode;
}

/** What most dialogs have around their content: a title with a way out, and room for answers. */
export function DialogFrame({ title, icon, onClose, tools, actions, children }: DialogFrameProps) {
  const { t } = useKit();
  return (
    <>
      <header className="dialog-frame-bar">
        {icon && <Icon name={icon} />}
        <DialogTitle sx={{ flex: 1, minWidth: 0, padding: 0, overflowWrap: 'anywhere' }}>{title}</DialogTitle>
        {tools}
        <button
          type="button"
          className="icon-button"
          aria-label={t('general.button.close')}
          onClick={onClose}
          vuzix-focus="true"
        >
          <Icon name="navigation:close" />
        </button>
      </header>
      <DialogContent dividers>{children}</DialogContent>
      {actions && (
        <DialogActions sx={{ padding: 2, gap: 1, flexWrap: 'wrap' }} disableSpacing>
          {actions}
        </DialogActions>
      )}
    </>
  );
}
