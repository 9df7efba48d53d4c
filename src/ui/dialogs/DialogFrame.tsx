import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import type { ReactNode } from 'react';

import { DialogBar, type DialogBarProps } from './DialogBar.tsx';

interface DialogFrameProps extends DialogBarProps {
  /** The answers, at the bottom. */
  actions?: ReactNode;
  children: ReactNode;
}

/** What most dialogs have around their content: a title with a way out, and room for answers. */
export function DialogFrame({ actions, children, ...bar }: DialogFrameProps) {
  return (
    <>
      <DialogBar {...bar} />
      <DialogContent dividers>{children}</DialogContent>
      {actions && (
        <DialogActions sx={{ padding: 2, gap: 1, flexWrap: 'wrap' }} disableSpacing>
          {actions}
        </DialogActions>
      )}
    </>
  );
}
