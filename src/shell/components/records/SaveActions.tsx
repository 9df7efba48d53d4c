import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useIsLocked } from './useIsLocked.ts';

interface SaveActionsProps {
  isSaving?: boolean;
  /** False while there is nothing to save yet. */
  canSave?: boolean;
  /** "Save" unless told. */
  saveText?: string;
  /** Left out where the button sends a form: the one around it, or that of the id `form`. */
  onSave?(): unknown;
  form?: string;
  onCancel(): void;
}

/** The two ways to end an editor. */
export function SaveActions({
  isSaving = false,
  canSave = true,
  saveText,
  onSave,
  form,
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
        form={form}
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
