import { useSnackbar } from 'notistack';

import type { TextKey } from '../../../app/translations.ts';
import { useTexts } from '../../../app/useWidgets.ts';

/** The editor's short messages. One that asks for work stays the usual, longer time. */
export function useMessage() {
  const t = useTexts();
  const { enqueueSnackbar } = useSnackbar();
  return (key: TextKey, variant: 'success' | 'error', { isLong = false } = {}) =>
    void enqueueSnackbar(t(key), {
      variant,
      anchorOrigin: { vertical: 'top', horizontal: 'center' },
      ...(!isLong && { autoHideDuration: 3000 }),
    });
}
