import { InfoDialog } from '../../../../ui/dialogs/QuestionDialog.tsx';
import type { TextKey } from '../../../app/translations.ts';
import { useTexts } from '../../../app/useWidgets.ts';
import type { Notice } from './run.ts';

const TEXTS: Record<Notice['kind'], { title: TextKey; content: TextKey }> = {
  reset: {
    title: 'training.editor.trainingForm.popup.info.title',
    content: 'training.editor.trainingForm.popup.info.content',
  },
  ended: {
    title: 'instructions.editor.instructionForm.popup.note.title',
    content: 'training.run.errorPopup.ended',
  },
  notPassed: {
    title: 'training.run.errorPopup.notPassed.title',
    content: 'training.run.errorPopup.notPassed.content',
  },
  serverError: {
    title: 'instructions.editor.instructionForm.popup.error.title',
    content: 'training.editor.trainingForm.popup.info.serverError',
  },
  gone: {
    title: 'training.editor.trainingForm.popup.info.title',
    content: 'general.label.isGone',
  },
  unanswered: {
    title: 'instructions.editor.instructionForm.popup.note.title',
    content: 'general.label.error',
  },
};

/** What has happened to the course, to a lesson or to the connection. */
export function NoticeDialog({ notice, onClose }: { notice?: Notice; onClose(): void }) {
  const t = useTexts();
  if (!notice) return null;
  const { title, content } = TEXTS[notice.kind];
  return (
    <InfoDialog
      open
      title={t(title, { '${0}': 'lesson' in notice ? notice.lesson : '' })}
      content={t(content)}
      agreeText={t('instructions.main.popup.deleteFail.button.confirm')}
      onClose={onClose}
    />
  );
}
