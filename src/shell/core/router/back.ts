import type { Shell } from '../shell.ts';
import type { AddressBar } from './router.ts';

type Needs = Pick<Shell, 'callControl' | 'dialogs' | 'panels' | 'router'>;

// A gloved hand that brushes the edge of the screen must not end a call.
const isInCall = ({ callControl, router }: Needs) =>
  router.current.get()?.name === 'conference' && callControl.getCallID() !== '';

/** Back closes what lies above the page before it leaves the page. True when the page stays. */
export function answerBack(shell: Needs): boolean {
  const { dialogs, panels } = shell;
  const dialog = dialogs.open.get().at(-1);
  if (dialog) leaveDialog(dialog.options.escapeToClose !== false);
  else if (panels.open.get()) panels.close();
  else return isInCall(shell);
  return true;
}

/** On a tab's first page the browser would leave the client without asking it. */
export function catchBackWhenNeeded(shell: Needs, address: Pick<AddressBar, 'catchBack'>): void {
  const { dialogs, panels, router } = shell;
  for (const changes of [dialogs.open, panels.open, router.current]) {
    changes.watch(() => {
      const isCovered = dialogs.isOpen() || panels.open.get();
      if (router.current.get() && (isCovered || isInCall(shell))) address.catchBack();
    });
  }
}

/** By the dialog's own ways out, so that one which asks before it goes asks now too. */
function leaveDialog(closesWithEscape: boolean) {
  const topmost = [...document.querySelectorAll('[aria-modal="true"]')].at(-1);
  const closeButton = topmost?.querySelector<HTMLElement>('.dialog-bar .close-button');
  if (closeButton && !closesWithEscape) return closeButton.click();
  const focused = document.activeElement === document.body ? topmost : document.activeElement;
  focused?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
}
