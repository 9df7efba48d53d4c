import { AgreeDisagreeDialog } from '../../../ui/dialogs/QuestionDialog.tsx';
import { useTexts } from '../../app/useWidgets.ts';

interface RestoredDialogProps {
  open: boolean;
  /** Somebody else has stored the record since. */
  isOvertaken: boolean;
  onKeep(): void;
  onDiscard(): void;
}

/** Tells that work of an earlier visit is back in its form. Keeping it is the main answer, and that of Back. */
export function RestoredDialog({ open, isOvertaken, onKeep, onDiscard }: RestoredDialogProps) {
  const t = useTexts();
  const restored = t('instructions.editor.instructionForm.popup.warning.content');
  return (
    <AgreeDisagreeDialog
      open={open}
      title={t('products.productEditor.popup.note')}
      content={isOvertaken ? `${t('editing.conflict.overtaken')} ${restored}` : restored}
      agreeText={t('products.productEditor.popup.cancel.continue')}
      onAgree={onKeep}
      onClose={onKeep}
      disagreeText={t('products.productEditor.popup.cancel.cancel')}
      onDisagree={onDiscard}
    />
  );
}
