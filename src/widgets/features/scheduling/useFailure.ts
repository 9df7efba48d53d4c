import { useSnackbar } from 'notistack';

import { statusOf } from '../../app/server/restClient.ts';
import { useTexts, useWidgets } from '../../app/useWidgets.ts';

/** Tells that a request to the server failed, and why. */
export function useFailure() {
  const { createLogger } = useWidgets();
  const t = useTexts();
  const { enqueueSnackbar } = useSnackbar();
  return (error: unknown) => {
    createLogger('Scheduling').error(error);
    const isInUse = statusOf(error) === 409;
    const reason = isInUse
      ? t('scheduling.error.inUse')
      : error instanceof Error
        ? error.message
        : String(error);
    enqueueSnackbar(`${t('scheduling.editor.snackbar.error')}: ${reason}`, {
      variant: 'error',
      preventDuplicate: true,
      anchorOrigin: { vertical: 'bottom', horizontal: 'center' },
    });
  };
}
