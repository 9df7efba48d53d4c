import type { ReactNode } from 'react';

import { useKit, type KitTextKey } from '../kit.ts';
import { DialogBar } from './DialogBar.tsx';
import { DialogButton, type DialogButtonProps } from './DialogButton.tsx';
import { DialogActions, DialogContent } from './DialogFrame.tsx';
import { DialogWindow } from './DialogWindow.tsx';

import './confirmationDialog.css';

interface DialogAction {
  /** Empty for the usual word. */
  title: string;
  onClick(): void;
  isDisabled?: boolean;
  isFinal?: boolean;
  variant?: DialogButtonProps['variant'];
}

interface ConfirmationDialogProps {
  title: string;
  content: ReactNode;
  open: boolean;
  onClose(): void;
  primaryAction: DialogAction;
  secondaryAction?: DialogAction;
  backDropCloseActive?: boolean;
  /** The class of the window's root. */
  className?: string;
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
  className = '',
}: ConfirmationDialogProps) {
  const { t, isMobile } = useKit();
  const fullScreen = isMobile || window.screen.width < 431;

  const narrow = (name: string) => (fullScreen ? name : undefined);
  const button = (action: DialogAction, usualWord: KitTextKey) => (
    <DialogButton
      className={narrow('action-buttons')}
      variant={action.variant}
      disabled={action.isDisabled}
      isFinal={action.isFinal}
      onClick={() => action.onClick()}
    >
      {action.title || t(usualWord)}
    </DialogButton>
  );

  if (!open) return null;
  return (
    <DialogWindow
      id="confirmation-dialog"
      className={`confirm-dialog ${className}`}
      fullScreen={fullScreen}
      onClose={(reason) => {
        if (reason === 'backdropClick' && backDropCloseActive) onClose();
      }}
    >
      <DialogBar className={narrow('dialog-title')} title={title} onClose={onClose} />
      <DialogContent className={narrow('confirm-dialog-content')} isText={typeof content === 'string'}>
        {content}
      </DialogContent>
      <DialogActions className={narrow('actions')}>
        {secondaryAction && button(secondaryAction, 'general.button.cancel')}
        {button(primaryAction, 'general.popup.confirm.accept')}
      </DialogActions>
    </DialogWindow>
  );
}
