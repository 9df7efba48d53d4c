import { statusOf } from '../../../../shared/requests/RequestError.ts';
import type { TextTable } from '../../../app/translations.ts';
import { isBeingEdited } from '../../editing/editLock.ts';
import type { Message } from '../../listing/useCardActions.ts';
import { isUnauthorized } from '../requests.ts';

const POPUP = 'instructions.main.popup';

/** Servers may use any status for a locked record, but 404 for one that is gone. */
const isLocked = (error: unknown) => ![undefined, 404].includes(statusOf(error));

export function lockMessage(t: TextTable, what: 'editFail' | 'deleteFail', error: unknown): Message {
  return isBeingEdited(error) || (what === 'editFail' && isLocked(error))
    ? { title: t(`${POPUP}.${what}.title`), content: t(`${POPUP}.${what}.content`) }
    : {
        title: t('instructions.editor.instructionForm.popup.error.title'),
        content: t(statusOf(error) === 404 ? 'general.label.deletedMeanwhile' : 'general.label.error'),
      };
}

export const exportMessage = (t: TextTable, error: unknown): Message => ({
  title: t(`${POPUP}.exportFail.title`),
  content: t(`${POPUP}.exportFail.${isUnauthorized(error) ? 'content.unauthorized' : 'content'}`),
});

/** Without a title the import has failed. */
export function importMessage(t: TextTable, title?: string): Message {
  const how = title === undefined ? 'fail' : 'success';
  return {
    title: t(`${POPUP}.import.${how}.title`),
    content: t(`${POPUP}.import.${how}.content`, { '${0}': title }),
  };
}
