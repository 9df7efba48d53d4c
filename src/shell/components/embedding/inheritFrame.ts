/** Two people wait while a call opens page after page: there the app of the page before goes on. */
const WAY_INTO_CALLS = /^\/(join|conference)(\/|$)/;

/** Leaves the frame of a page that goes to the page that comes with the same drawing, if that one wants it. */
export function bequeathFrame(frame: HTMLIFrameElement): void {
  // Other browsers load a frame anew when it moves.
  if (!frame.isConnected || !('moveBefore' in document.body)) return;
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
