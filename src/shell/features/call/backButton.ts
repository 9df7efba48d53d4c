import { isWindow, leaveDialog } from '../../../ui/dialogs/leaveDialog.ts';
import { BACK_BUTTON } from '../../core/overlays/dialogs.ts';
import { dialogOnTop, stepBackIn } from '../../core/router/back.ts';
import type { Shell } from '../../core/shell.ts';

const SECOND_PRESS_TIME = 3000;

/** The phone's own button closes menus and drawers at once; a dialog or the call only when it is pressed twice. */
export function answerBackButton(
  {
    dialogs,
    host,
    panels,
    rcMessenger,
    toast,
  }: Pick<Shell, 'dialogs' | 'host' | 'panels' | 'rcMessenger' | 'toast'>,
  hangUpCall: () => void,
  signal: AbortSignal,
): void {
  let firstPress = 0;
  let promised = '';
  let hideHint: (() => void) | undefined;

  function press(event?: unknown) {
    if (event instanceof Event) {
      event.preventDefault();
      event.stopPropagation();
    }
    if (panels.open.get() === 'chat') return panels.close();
    const top = dialogOnTop({ rcMessenger });
    if (top && stepBackIn(top, { rcMessenger })) return;
    if (top && !isWindow(top)) return leaveDialog(top);
    const { front } = dialogs.sight();
    const text =
      (front ?? top)
        ? 'views.conference.notification.pressBackToCloseDialog'
        : 'views.conference.notification.pressBackToEndCall';
    // The second press counts only for what the hint has named: somebody else may have closed that dialog.
    if (text !== promised || Date.now() - firstPress >= SECOND_PRESS_TIME) {
      firstPress = Date.now();
      promised = text;
      hideHint?.();
      hideHint = toast.show({ text, delay: SECOND_PRESS_TIME });
      return;
    }
    promised = '';
    hideHint?.();
    const asksFirst =
      front &&
      (['ownWork', 'sharedTool'].includes(front.options.kind ?? 'own') || dialogs.hasBegun(front.id));
    // The others go on with a shared tool.
    if (front?.wish) dialogs.wish(front.id, 'conference');
    else if (front && !(top && asksFirst)) front.cancel(BACK_BUTTON);
    else if (top) leaveDialog(top);
    else hangUpCall();
  }

  host.on('backbutton', press, { signal });
  signal.addEventListener('abort', () => hideHint?.());
}
