import Dialog, { type DialogProps } from '@mui/material/Dialog';
import { styled } from '@mui/material/styles';
import { useEffect, useId } from 'react';

import { useKit } from '../kit.ts';
import { TitleId } from './titleId.ts';

// Without the veil that the control kit lays over dark surfaces.
const Window = styled(Dialog)({
  '& .MuiDialog-paper': { backgroundImage: 'none' },
});

/** The frame of every dialog. It keeps the glasses' keys inside while it is open, and gives them back to the page. */
export function DialogWindow(props: DialogProps) {
  const { updateKeyFocus } = useKit();
  const { open } = props;
  const titleId = useId();
  useEffect(() => {
    if (open) updateKeyFocus();
  }, [open, updateKeyFocus]);
  useEffect(() => updateKeyFocus, [updateKeyFocus]);
  return (
    <TitleId value={titleId}>
      <Window
        aria-labelledby={titleId}
        slotProps={{ transition: { onExited: updateKeyFocus } }}
        // While it fades it is still in the page, but takes no more presses.
        inert={!open}
        {...props}
      />
    </TitleId>
  );
}
