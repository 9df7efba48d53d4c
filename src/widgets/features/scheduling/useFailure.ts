import { useKit } from '../../../ui/kit.ts';
import { statusOf } from '../../app/server/restClient.ts';
import { useTexts, useWidgets } from '../../app/useWidgets.ts';

/** Tells that a request to the server failed, and why. */
export function useFailure() {
  const { createLogger } = useWidgets();
  const t = useTexts();
  const { notify } = useKit();
  return (error: unknown) => {
    createLogger('Scheduling').error(error);
    const isInUse = statusOf(error) === 409;
    const reason = isInUse
      ? t('scheduling.error.inUse')
      : error instanceof Error
        ? error.message
        : String(error);
    notify(`${t('scheduling.editor.snackbar.error')}: ${reason}`, 'error');
  };
}
