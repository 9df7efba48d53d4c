import { useTheme } from '@mui/material/styles';
import type { CSSProperties } from 'react';

import { DialogButton } from '../dialogs/DialogButton.tsx';
import { Icon } from '../Icon.tsx';
import { useKit } from '../kit.ts';

import './floatingEditorActionButtons.css';

interface FloatingEditorActionButtonsProps {
  /** "edit" changes what is there, anything else makes something new. */
  mode: string;
  cancel(): void;
  confirm(): void;
}

/** Stays at the bottom of the window while an editor is open. */
export function FloatingEditorActionButtons({ mode, cancel, confirm }: FloatingEditorActionButtonsProps) {
  const { t, isVuzix } = useKit();
  const { custom } = useTheme().palette;
  const grounds = {
    '--cancel-ground': custom?.outlinedPrimaryFloatingButtonBackgroundColor,
    '--cancel-hover-ground': custom?.outlinedPrimaryFloatingButtonBackgroundColorHover,
  } as CSSProperties;
  return (
    <div className="floating-editor-action-buttons" style={grounds}>
      <div>
        <DialogButton onClick={() => cancel()} autoFocus={isVuzix}>
          <Icon name="close" />
          {t('general.button.cancel')}
        </DialogButton>
        <DialogButton variant="contained" onClick={() => confirm()} autoFocus={isVuzix}>
          <Icon name="check" />
          {t(`reusable.button.editorActions.${mode === 'edit' ? 'update' : 'add'}`)}
        </DialogButton>
      </div>
    </div>
  );
}
