/*
 * Frames the given children in a form window with two actions. The contained button runs `apply`
 * and then `close`, while the cancel button and the window's own `onClose` run `discard` and then
 * `close`. The pending list stays with the caller, so this component only reports which way the
 * user left.
 */
import type { ReactNode } from 'react';

import { DialogButton } from '../../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../../ui/dialogs/DialogFrame.tsx';
import { useWindowSize } from '../../../../../ui/hooks/useWindowSize.ts';
import { useTexts } from '../../../../app/useWidgets.ts';
import { FormWindow } from '../../../editing/FormWindow.tsx';

interface SectionDialogProps {
  title: string;
  applyText: string;
  canApply?: boolean;
  /** The pending list. */
  draft: readonly unknown[];
  apply(): void;
  /** Runs on every other way out. */
  discard(): void;
  close(): void;
  className: string;
  children: ReactNode;
}

/** Changes one of a section's pending lists. */
export function SectionDialog(props: SectionDialogProps) {
  const { title, applyText, canApply = true, className, children } = props;
  const t = useTexts();
  const { height } = useWindowSize();
  const andClose = (act: () => void) => () => {
    act();
    props.close();
  };
  const cancel = andClose(props.discard);
  // The limits are inclusive: a screen 430 wide or a window 420 high still gets the full-screen
  // form. Only the height comes from the hook; the width is read anew at each drawing.
  return (
    <FormWindow fullScreen={screen.width < 431 || height <= 420} draft={props.draft} onClose={cancel}>
      {() => (
        <DialogFrame
          title={title}
          className={className}
          actions={
            <>
              <DialogButton onClick={cancel}>{t('general.button.cancel')}</DialogButton>
              <DialogButton variant="contained" disabled={!canApply} onClick={andClose(props.apply)}>
                {applyText}
              </DialogButton>
            </>
          }
        >
          {children}
        </DialogFrame>
      )}
    </FormWindow>
  );
}
