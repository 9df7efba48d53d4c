/** The pages on the way into a call. Each takes over the app of the page before, because two people wait meanwhile. */
const WAY_INTO_CALLS = /^\/(join|conference)(\/|$)/;

/** Other browsers load a frame anew when it moves. */
const canMove = () => 'moveBefore' in document.body;

/** Keeps the frame of a page that closes for a moment: the page that opens in its place may take it over. */
export function bequeathFrame(frame: HTMLIFrameElement): void {
  if (!frame.isConnected || !canMove()) return;
  document.body.moveBefore(frame, null);
  queueMicrotask(() => {
    if (frame.parentElement === document.body) frame.remove();
  });
}

export function inheritFrame(place: HTMLElement, path: string): HTMLIFrameElement | null {
  const frame = document.querySelector<HTMLIFrameElement>('body > [name="rc-frame"]');
  if (!frame || !WAY_INTO_CALLS.test(path)) return null;
  place.moveBefore(frame, null);
  return frame;
}

/** Lets the app load out of sight until a page takes it, or `signal` ends. A page with a frame will bequeath its own. */
export function startFrameAhead(frame: HTMLIFrameElement, signal: AbortSignal): void {
  if (!canMove() || document.querySelector('[name="rc-frame"]')) return;
  // Dialogs mark their neighbours in the body; the frame must not take such a mark along.
  const wings = Object.assign(document.createElement('div'), { hidden: true, inert: true });
  frame.addEventListener('load', () => frame.toggleAttribute('data-loaded', true));
  frame.toggleAttribute('data-ahead', true);
  document.body.appendChild(wings).append(frame);
  signal.addEventListener('abort', () => wings.remove());
}

/** Moves the frame that was loaded ahead for this path to its place. Nobody has greeted the app in it yet. */
export function takeFrameAhead(place: HTMLElement, path: string): HTMLIFrameElement | null {
  const frame = document.querySelector<HTMLIFrameElement>('[data-ahead]');
  if (!frame?.getAttribute('src')?.endsWith(path)) return null;
  frame.removeAttribute('data-ahead');
  place.moveBefore(frame, null);
  return frame;
}

export const hasLoadedAhead = (frame: HTMLIFrameElement): boolean => frame.hasAttribute('data-loaded');
