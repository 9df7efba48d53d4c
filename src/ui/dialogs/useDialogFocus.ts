import { useEffect } from 'react';

import { useKit } from '../kit.ts';

/** Keeps the glasses' key focus inside an open dialog and gives it back to the screen behind. */
export function useDialogFocus(open: boolean): void {
  const { updateKeyFocus } = useKit();
  useEffect(updateKeyFocus, [open, updateKeyFocus]);
}
