import { useTheme } from '@mui/material/styles';
import type { CSSProperties } from 'react';

import { DialogButton } from '../dialogs/DialogButton.tsx';
import { Icon } from '../icons/Icon.tsx';
import { useKit } from '../kit.ts';

import './floatingEditorActionButtons.css';

interface FloatingEditorActionButtonsProps {
  /** "edit" changes what is there, anything else makes something new. */
  mode: string;
  cancel(): void;
  confirm(): void;
  /** False while a save is under way that can't be called off. */
  canCancel?: boolean;
  /** False while there is nothing to save. */
  canConfirm?: boolean;
  /** The server has not answered yet: a second press does nothing. */
  isBusy?: boolean;
}

/** Stays at the bottom of the window while an editor is open. */
export function FloatingEditorActionButtons(props: FloatingEditorActionButtonsProps) {
  const { mode, cancel, confirm, canCancel = true, canConfirm = true, isBusy = false } = props;
  const { t, isVuzix } = useKit();
  const { custom } = useTheme().palette;
  const grounds = {
    '--cancel-ground': custom?.outlinedPrimaryFloatingButtonBackgroundColor,
    '--cancel-hover-ground': custom?.outlinedPrimaryFloatingButtonBackgroundColorHover,
  } as CSSProperties;
  return (
    <div className="floating-editor-action-buttons" style={grounds}>
      <div>
        <DialogButton disabled={!canCancel} onClick={() => cancel()} autoFocus={isVuzix}>
          <Icon name="close" />
          {t('general.button.cancel')}
        </DialogButton>
        <DialogButton
          variant="contained"
          disabled={!canConfirm}
          aria-busy={isBusy}
          onClick={() => isBusy || confirm()}
          autoFocus={isVuzix}
        >
          <Icon name="check" />
          {t(`reusable.button.editorActions.${mode === 'edit' ? 'update' : 'add'}`)}
        </DialogButton>
      </div>
    </div>
  );
}
