import { BACK_BUTTON } from '../../../core/overlays/dialogs.ts';
import type { Shell } from '../../../core/shell.ts';
import { waitsForWriter } from '../../collaboration/splitView/layouts.ts';
import type { Session } from '../session.ts';
import { WhiteboardDialog } from './WhiteboardDialog.tsx';

export { offerToSave } from './saving.ts';

/**
 * Resolves when the dialog has gone, for whatever reason. The result is true when the person closed it with the phone's
 * button.
 */
export async function showBoard({ broadcasts, callControl, dialogs, platform }: Shell, session: Session) {
  const options = {
    plain: true,
    fullscreen: true,
    isShared: true,
    escapeToClose: false,
    multiple: session.multiple,
    waits: waitsForWriter(platform),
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
