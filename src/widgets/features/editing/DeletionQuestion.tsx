import { AgreeDisagreeDialog } from '../../../ui/dialogs/QuestionDialog.tsx';
import { useTexts } from '../../app/useWidgets.ts';

interface DeletionQuestionProps {
  /** The name of the record that would be deleted. */
  name: string;
  /** What else goes; unless told, all that is in it. */
  text?: string;
  onAgree(): void;
  onClose(): void;
}

/** Asks before a part of a record is deleted that holds something, perhaps only in languages that don't show. */
export function DeletionQuestion({ name, text, onAgree, onClose }: DeletionQuestionProps) {
  const t = useTexts();
  return (
    <AgreeDisagreeDialog
      open
      isFinal
      title={`${t('general.button.delete')}: ${name}`}
      content={text ?? t('general.delete.withTexts')}
      agreeText={t('general.button.delete')}
      onAgree={onAgree}
      disagreeText={t('general.button.cancel')}
      onDisagree={onClose}
    />
  );
}
