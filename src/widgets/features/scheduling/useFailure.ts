import { RequestError, isAnswer, statusOf } from '../../../shared/requests/RequestError.ts';
import { useKit } from '../../../ui/kit.ts';
import { useTexts, useWidgets } from '../../app/useWidgets.ts';

/** The reasons of a failure, by the server's status. */
const REASONS: Record<number, string> = {
  403: 'general.status.not-authorized.title',
  404: 'join.noaccess.text.notfound',
  409: 'scheduling.error.inUse',
};

/** Tells that a request to the server failed, and why. */
export function useFailure() {
  const { createLogger } = useWidgets();
  const t = useTexts();
  const { notify } = useKit();
  return (error: unknown) => {
    createLogger('Scheduling').error(error);
    const isUnanswered = error instanceof RequestError && !isAnswer(error);
    const known = isUnanswered ? 'scheduling.error.unanswered' : REASONS[statusOf(error) ?? 0];
    const reason = known ? t(known) : error instanceof Error ? error.message : String(error);
    notify(`${t('scheduling.editor.snackbar.error')}: ${reason}`, 'error');
  };
}
