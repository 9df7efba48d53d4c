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
  return (
    <div className="floating-editor-action-buttons">
      <div>
        <DialogButton
          variant="outlined"
          startIcon={<Icon name="close" />}
          onClick={() => cancel()}
          autoFocus={isVuzix}
          sx={({ palette: { custom } }) => ({
            backgroundColor: custom?.outlinedPrimaryFloatingButtonBackgroundColor,
            '&:hover': { backgroundColor: custom?.outlinedPrimaryFloatingButtonBackgroundColorHover },
          })}
        >
          {t('general.button.cancel')}
        </DialogButton>
        <DialogButton
          variant="contained"
          startIcon={<Icon name="check" />}
          onClick={() => confirm()}
          autoFocus={isVuzix}
        >
          {t(`reusable.button.editorActions.${mode === 'edit' ? 'update' : 'add'}`)}
        </DialogButton>
      </div>
    </div>
  );
}
