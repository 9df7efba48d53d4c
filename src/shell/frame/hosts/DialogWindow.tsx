import { useEffect } from 'react';

import { DialogWindow as Window } from '../../../ui/dialogs/DialogWindow.tsx';
import { focusedControl } from '../../../ui/dialogs/focusedControl.ts';
import type { WindowProps } from '../../../ui/dialogs/PlainWindow.tsx';
import { useOpener } from '../../../ui/dialogs/useOpener.ts';
import { Themed } from '../../components/Themed.tsx';

export default function DialogWindow({ isCovered, isAside, onClose, ...props }: WindowProps) {
  const opener = useOpener();

  // MUI gives the focus back to a control of this page only, and an embedded one forgets that it had it.
  useEffect(
    () => () => {
      const focused = focusedControl();
      if (focused === document.body || focused instanceof HTMLIFrameElement) opener.focus();
    },
    [opener],
  );

  return (
    <Themed>
      {/* MUI gives way to its own windows only: with a plain one it would fight for the focus without end. */}
      <Window
        open={!isAside}
        keepMounted
        disableEnforceFocus={isCovered}
        onClose={(_event, reason) => onClose(reason)}
        {...props}
      />
    </Themed>
  );
}
