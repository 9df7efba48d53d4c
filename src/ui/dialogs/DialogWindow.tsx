import Dialog from '@mui/material/Dialog';
import { styled } from '@mui/material/styles';

/** The control kit's dialog without the veil that it lays over dark surfaces. */
export const DialogWindow = styled(Dialog)({
  '& .MuiDialog-paper': { backgroundImage: 'none' },
});
