import type { Shell } from '../../../core/shell.ts';
import type { Session } from '../session.ts';
import { WhiteboardDialog } from './WhiteboardDialog.tsx';

export { offerToSave } from './saving.ts';

/** Resolves when the dialog has gone, for whatever reason. */
export async function showBoard(
  { broadcasts, callControl, dialogs }: Shell,
  session: Session,
  multiple: boolean,
) {
  const options = {
    plain: true,
    fullscreen: true,
    isShared: true,
    escapeToClose: false,
    multiple,
    signal: session.life.signal,
  };
  const dialog = dialogs.show(WhiteboardDialog, session, options);
  broadcasts.send('syncfeature:started', 'WHITEBOARD');
  callControl.closeAllSidenavs();
  await dialog.catch(() => {});
}
