import { coverOf, leaveDialog, topmostLayer } from '../../../ui/dialogs/leaveDialog.ts';
import { BACK_BUTTON } from '../overlays/dialogs.ts';
import type { Shell } from '../shell.ts';
import type { AddressBar } from './router.ts';

type Needs = Pick<Shell, 'callControl' | 'dialogs' | 'rcMessenger' | 'router'>;

/** A dialog, panel or menu of the shell, or one of the widgets app if nothing covers its frame. */
export function dialogOnTop({ rcMessenger }: Pick<Shell, 'rcMessenger'>): Element | undefined {
  const view = rcMessenger.currentView();
  const inside = view && (coverOf(view.frameElement) ?? topmostLayer(view.document));
  return inside ?? topmostLayer(document);
}

/** An embedded screen that has opened another one in the dialog. */
export const stepBackIn = (dialog: Element, { rcMessenger }: Pick<Shell, 'rcMessenger'>): boolean =>
  dialog.contains(rcMessenger.currentView()?.frameElement ?? null) && rcMessenger.stepBack();

const isInCall = ({ callControl, router }: Needs) =>
  router.current.get()?.name === 'conference' && callControl.getCallID() !== '';

const holdsBack = (shell: Needs) =>
  isInCall(shell) || shell.dialogs.isOpen() || dialogOnTop(shell) !== undefined;

/** Closes a dialog whose code is still on its way, and which has no window yet. One that must be answered stays. */
function leaveLateDialog({ dialogs }: Needs): void {
  const late = dialogs.open.get().at(-1);
  if (late && late.options.kind !== 'mustAnswer') late.cancel(BACK_BUTTON);
}

/** Back closes what lies above the page before it leaves the page. True when the page stays. */
export function answerBack(shell: Needs): boolean {
  const dialog = dialogOnTop(shell);
  if (dialog && stepBackIn(dialog, shell)) return true;
  const isHeld = holdsBack(shell);
  if (dialog) leaveDialog(dialog);
  // A gloved hand that brushes the edge of the screen must not end a call: the conference screen asks.
  else if (isInCall(shell)) shell.rcMessenger.send('conference:back-button');
  else leaveLateDialog(shell);
  return isHeld;
}

/** On a tab's first page the browser would leave the client without asking it. */
export function catchBackWhenNeeded(shell: Needs, address: Pick<AddressBar, 'catchBack'>): void {
  const { dialogs, rcMessenger, router } = shell;
  const look = () => {
    if (router.current.get() && holdsBack(shell)) address.catchBack();
  };
  router.current.watch(look);
  dialogs.open.watch(look);
  // Whatever opens above a page takes the focus.
  document.addEventListener('focusin', look);
  rcMessenger.onReady(() => rcMessenger.currentView()?.addEventListener('focusin', look));
}
