const WAY_OUT = 'data-way-out';

/** Marks the button that closes a dialog. */
export const wayOut = { [WAY_OUT]: true };

export const isWayOut = (element: Element): boolean => element.closest(`[${WAY_OUT}]`) !== null;

const LAYER = 'data-layer';

/** Marks what covers the page already while the dialog in it is still on its way. */
export const layer = { [LAYER]: true };

const DIALOGS = `[aria-modal="true"], [${LAYER}]`;

/** What opens later stands behind the rest in the page and lies above it. What stands aside is inert, and doesn't count. */
const topmost = (page: Document, selector: string): Element | undefined =>
  [...page.querySelectorAll(selector)].filter((element) => !element.closest('[inert]')).at(-1);

export const topmostDialog = (page: Document): Element | undefined => topmost(page, DIALOGS);

/** What one leaves first: the topmost dialog, or a menu that was opened above it. */
export const topmostLayer = (page: Document): Element | undefined =>
  topmost(page, `${DIALOGS}, .MuiPopover-root`);

/** The dialog that covers an element, such as a frame: it is no part of the frame's own page. */
export function coverOf(element: Element | null): Element | undefined {
  const dialog = element && topmostDialog(element.ownerDocument);
  return dialog && !dialog.contains(element) ? dialog : undefined;
}

const isHidden = (element: Element | null) =>
  coverOf(element) !== undefined || Boolean(element?.closest('[inert]'));

/** Whether the page around this frame covers it: nobody sees, hears or says then what is in it. */
export const isFrameCovered = () => isHidden(window.frameElement);

/**
 * Tells when another dialog covers an element or this frame, or when the dialog that they stand in makes way, until the
 * returned function is called.
 */
export function onCovered(element: Element | null, tell: () => void): () => void {
  const look = () => (isHidden(element) || isFrameCovered()) && tell();
  const watcher = new MutationObserver(look);
  for (const page of [element?.ownerDocument, window.frameElement?.ownerDocument])
    if (page) watcher.observe(page.body, { subtree: true, childList: true, attributeFilter: ['inert'] });
  look();
  return () => watcher.disconnect();
}

/** The `ref` of a video that people started for themselves. */
export const pauseWhenCovered = (video: HTMLMediaElement | null) =>
  video ? onCovered(video, () => video.pause()) : undefined;

/** A menu or a drawer is no window: it opens with one press, and nothing is lost with it. */
export const isWindow = (dialog: Element): boolean => dialog.matches('.dialog-paper');

export const LISTS = '[role="listbox"], [role="menu"]';

const pressEscape = (element: Element) =>
  element.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));

/** Closes the lists that have dropped down above a page and its dialogs. */
export function closeLists(page: Document): void {
  for (const list of page.querySelectorAll(LISTS))
    if (!list.closest('dialog, [role="dialog"]')) pressEscape(list);
}

/**
 * Closes a dialog by its close button, or else by Escape, so that a dialog which asks before it closes asks now, too.
 */
export function leaveDialog(dialog: Element): void {
  const focused = dialog.ownerDocument.activeElement;
  // A list that has dropped down from one of its fields goes first.
  const list = dialog.contains(focused) ? null : focused?.closest(LISTS);
  const button = dialog.querySelector<HTMLElement>(`[${WAY_OUT}]`);
  if (button && !list) return button.click();
  pressEscape(list ?? dialog);
}
