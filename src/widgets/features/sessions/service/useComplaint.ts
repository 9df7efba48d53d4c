import { useSnackbar } from 'notistack';

import { useTexts } from '../../../app/useWidgets.ts';

/** Says what is wrong with the form, by a key below "snackbarInformation". */
export function useComplaint() {
  const t = useTexts();
  const { enqueueSnackbar } = useSnackbar();
  return (key: string) => {
    enqueueSnackbar(t(`provide.provideService.snackbarInformation.${key}`), {
      variant: 'error',
      preventDuplicate: true,
      anchorOrigin: { vertical: 'bottom', horizontal: 'center' },
    });
  };
}
