import { AgreeDisagreeDialog } from '../../../ui/dialogs/QuestionDialog.tsx';
import { useTexts } from '../../app/useWidgets.ts';

interface DeletedDialogProps {
  /** Whether files went with it. */
  hadFiles?: boolean;
  onCreate(): void;
  onDiscard(): void;
}

/** Somebody has deleted the record that is being saved: what was written in it can become a new one. */
export function DeletedDialog({ hadFiles = false, onCreate, onDiscard }: DeletedDialogProps) {
  const t = useTexts();
  const news = hadFiles ? `${t('editing.deleted')} ${t('editing.deleted.files')}` : t('editing.deleted');
  return (
    <AgreeDisagreeDialog
      open
      title={t('products.productEditor.popup.note')}
      content={`${news} ${t('editing.deleted.keep')}`}
      agreeText={t('reusable.button.editorActions.add')}
      onAgree={onCreate}
      disagreeText={t('products.productEditor.popup.cancel.cancel')}
      onDisagree={onDiscard}
      isDisagreeFinal
    />
  );
}
