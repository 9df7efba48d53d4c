import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

interface SaveActionsProps {
  isSaving?: boolean;
  /** False while there is nothing to save yet. */
  canSave?: boolean;
  /** "Save" unless told. */
  saveText?: string;
  onSave(): unknown;
  onCancel(): void;
}

/** The two ways to end an editor. What is being saved can't be cancelled any more, unless it waits for the line. */
export function SaveActions({
  isSaving = false,
  canSave = true,
  saveText,
  onSave,
  onCancel,
}: SaveActionsProps) {
  const t = useTexts();
  const isUp = useValue(useShell().line.isUp);
  return (
    <>
      <DialogButton disabled={isSaving && isUp} onClick={() => onCancel()}>
        {t('general.button.cancel')}
      </DialogButton>
      <DialogButton
        variant="contained"
        disabled={!canSave}
        aria-busy={isSaving}
        onClick={() => void onSave()}
      >
        {saveText ?? t('general.button.save')}
      </DialogButton>
    </>
  );
}
