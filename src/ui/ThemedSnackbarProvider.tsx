import { SnackbarProvider, type SnackbarProviderProps } from 'notistack';

import './snackbar.css';

/** Short messages, several at once, in the colours of the theme. Send them with `useSnackbar` of notistack. */
export function ThemedSnackbarProvider(props: SnackbarProviderProps) {
  return (
    <SnackbarProvider
      anchorOrigin={{ vertical: 'bottom', horizontal: 'center' }}
      preventDuplicate
      {...props}
    />
  );
}
