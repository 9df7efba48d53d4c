import { BACK_BUTTON, type DialogOptions } from '../../../core/overlays/dialogs.ts';
import type { Shell } from '../../../core/shell.ts';
import { onlyWatches, type Session } from '../session.ts';
import { WhiteboardDialog } from './WhiteboardDialog.tsx';

export { offerToSave } from './saving.ts';

/**
 * Resolves when the dialog has gone, for whatever reason. The result is true when the person closed it with the phone's
 * button.
 */
export async function showBoard(
  { broadcasts, callControl, dialogs, sessionControl }: Shell,
  session: Session,
) {
  const options: DialogOptions = {
    plain: true,
    fullscreen: true,
    kind: 'sharedTool',
    // Who only watches has no button that closes it. The others keep the board.
    get escapeToClose() {
      return onlyWatches(session, sessionControl.live.get());
    },
    multiple: session.multiple,
    signal: session.life.signal,
  };
  const dialog = dialogs.show(WhiteboardDialog, session, options);
  broadcasts.send('syncfeature:started', 'WHITEBOARD');
  callControl.closeAllSidenavs();
  return dialog.then(
    () => false,
    (reason) => reason === BACK_BUTTON,
  );
}
