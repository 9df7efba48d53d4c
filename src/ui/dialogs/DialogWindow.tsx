import Dialog, { type DialogProps } from '@mui/material/Dialog';
import { use, useEffect, useId } from 'react';

import { catchFocus } from '../hooks/usePageFocus.ts';
import { useKit } from '../kit.ts';
import { BesideFullScreen } from './besideFullScreen.ts';
import { focusedControl } from './focusedControl.ts';
import { TitleId } from './titleId.ts';
import { isForStepsOnly } from './useOpener.ts';

import './dialogPaper.css';

/** The window of a dialog. It keeps the glasses' keys inside while it is open, and gives them back to the page. */
export function DialogWindow({ children, ...props }: DialogProps) {
  const { updateKeyFocus } = useKit();
  const { open } = props;
  const titleId = useId();
  useEffect(() => {
    if (open) updateKeyFocus();
  }, [open, updateKeyFocus]);
  useEffect(() => updateKeyFocus, [updateKeyFocus]);
  const onExited = () => {
    catchFocus();
    updateKeyFocus();
  };
  return (
    <TitleId value={titleId}>
      <Dialog
        aria-labelledby={titleId}
        slotProps={{
          paper: { className: props.fullScreen ? 'dialog-paper is-full-screen' : 'dialog-paper' },
          transition: { onExited },
        }}
        // While it fades it is still in the page, but takes no more presses.
        inert={!open}
        // MUI asks for it as the dialog opens.
        disableRestoreFocus={isForStepsOnly(focusedControl())}
        {...props}
      >
        {children}
        {props.fullScreen && use(BesideFullScreen)}
      </Dialog>
    </TitleId>
  );
}
