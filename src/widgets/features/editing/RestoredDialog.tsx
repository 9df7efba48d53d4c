import { AgreeDisagreeDialog } from '../../../ui/dialogs/QuestionDialog.tsx';
import { useTexts } from '../../app/useWidgets.ts';

interface RestoredDialogProps {
  open: boolean;
  /** Somebody else has stored the record since. */
  isOvertaken?: boolean;
  /** The record was deleted since, or closed to this person. */
  isOrphan?: boolean;
  /** Its files are gone with it. */
  hadFiles?: boolean;
  keepText?: string;
  onKeep(): void;
  discardText?: string;
  onDiscard(): void;
}

/** Tells that work of an earlier visit is back in its form. Keeping it is the main answer, and that of Back. */
export function RestoredDialog(props: RestoredDialogProps) {
  const { open, isOvertaken, isOrphan, hadFiles, keepText, onKeep, discardText, onDiscard } = props;
  const t = useTexts();
  const news = [
    isOvertaken && t('editing.conflict.overtaken'),
    isOrphan && t('general.label.isGone'),
    isOrphan && hadFiles && t('editing.deleted.files'),
    t('instructions.editor.instructionForm.popup.warning.content'),
  ];
  return (
    <AgreeDisagreeDialog
      open={open}
      title={t('products.productEditor.popup.note')}
      content={news.filter(Boolean).join(' ')}
      agreeText={keepText ?? t('products.productEditor.popup.cancel.continue')}
      onAgree={onKeep}
      onClose={onKeep}
      disagreeText={discardText ?? t('products.productEditor.popup.cancel.cancel')}
      onDisagree={onDiscard}
      isDisagreeFinal
    />
  );
}
