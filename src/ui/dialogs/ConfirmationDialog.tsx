import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import type { ReactNode } from 'react';

import { IconButton } from '../IconButton.tsx';
import { useKit, type KitTextKey } from '../kit.ts';

import './confirmationDialog.css';
import { DialogButton } from './DialogButton.tsx';
import { DialogWindow } from './DialogWindow.tsx';

interface DialogAction {
  /** Empty for the usual word. */
  title: string;
  onClick(): void;
  isDisabled?: boolean;
  variant?: 'text' | 'outlined' | 'contained';
}

interface ConfirmationDialogProps {
  title: string;
  content: ReactNode;
  open: boolean;
  onClose(): void;
  primaryAction: DialogAction;
  secondaryAction?: DialogAction;
  backDropCloseActive?: boolean;
}

/** Any content with a title bar and up to two actions; fills the screen of phones and glasses. */
export function ConfirmationDialog({
  title,
  content,
  open,
  onClose,
  primaryAction,
  secondaryAction,
  backDropCloseActive,
}: ConfirmationDialogProps) {
  const { t, isMobile, isHmt1 } = useKit();
  const fullScreen = isMobile || window.screen.width < 431;

  const narrow = (name: string) => (fullScreen ? name : undefined);
  const button = (action: DialogAction, usualWord: KitTextKey) => (
    <DialogButton
      className={narrow('action-buttons')}
      variant={action.variant ?? 'outlined'}
      disabled={action.isDisabled}
      onClick={() => action.onClick()}
    >
      {action.title || t(usualWord)}
    </DialogButton>
  );

  return (
    <DialogWindow
      id="confirmation-dialog"
      className="confirm-dialog"
      open={open}
      fullScreen={fullScreen}
      onClose={(_event, reason) => {
        if (reason === 'backdropClick' && backDropCloseActive) onClose();
      }}
    >
      <div className={`confirm-dialog-bar ${narrow('dialog-title') ?? ''}`}>
        <DialogTitle sx={{ overflowWrap: 'anywhere', padding: 0 }}>{title}</DialogTitle>
        <IconButton
          icon="close"
          label={t('general.button.close')}
          className="close-button"
          onClick={onClose}
          autoFocus={isHmt1}
        />
      </div>
      <DialogContent className={narrow('confirm-dialog-content')} dividers>
        {content}
      </DialogContent>
      <DialogActions className={narrow('actions')} sx={{ padding: 2 }}>
        {secondaryAction && button(secondaryAction, 'general.button.cancel')}
        {button(primaryAction, 'general.popup.confirm.accept')}
      </DialogActions>
    </DialogWindow>
  );
}
