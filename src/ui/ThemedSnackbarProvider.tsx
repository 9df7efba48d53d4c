import { styled } from '@mui/material/styles';
import { MaterialDesignContent, SnackbarProvider } from 'notistack';
import type { SnackbarProviderProps } from 'notistack';

const Message = styled(MaterialDesignContent)(({ theme }) => ({
  '&&': { borderRadius: theme.shape.borderRadius },
  '&&.notistack-MuiContent-success': { backgroundColor: theme.palette.success.main },
  '&&.notistack-MuiContent-error': { backgroundColor: theme.palette.error.main },
  '&&.notistack-MuiContent-warning': { backgroundColor: theme.palette.warning.main },
  '&&.notistack-MuiContent-info': { backgroundColor: theme.palette.primary.main },
}));

const messages = { success: Message, error: Message, warning: Message, info: Message };

/** Short messages, several at once, in the colours of the theme. Send them with `useSnackbar` of notistack. */
export function ThemedSnackbarProvider(props: SnackbarProviderProps) {
  return <SnackbarProvider Components={messages} {...props} />;
}
