import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useIsLocked } from './useIsLocked.ts';

interface SaveActionsProps {
  isSaving?: boolean;
  /** False while there is nothing to save yet. */
  canSave?: boolean;
  /** "Save" unless told. */
  saveText?: string;
  /** Left out in a form, which the button then sends. */
  onSave?(): unknown;
  onCancel(): void;
}

/** The two ways to end an editor. */
export function SaveActions({
  isSaving = false,
  canSave = true,
  saveText,
  onSave,
  onCancel,
}: SaveActionsProps) {
  const t = useTexts();
  const isLocked = useIsLocked(isSaving);
  return (
    <>
      <DialogButton disabled={isLocked} onClick={() => onCancel()}>
        {t('general.button.cancel')}
      </DialogButton>
      <DialogButton
        type={onSave ? 'button' : 'submit'}
        variant="contained"
        disabled={!canSave}
        aria-busy={isSaving}
        onClick={() => void onSave?.()}
      >
        {saveText ?? t('general.button.save')}
      </DialogButton>
    </>
  );
}
