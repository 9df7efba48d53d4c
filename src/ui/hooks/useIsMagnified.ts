import { useSyncExternalStore } from 'react';

/** Only the outermost window knows. That of another site, which may show this page in a frame, tells nothing. */
function outerView() {
  try {
    return top?.visualViewport;
  } catch {
    return undefined;
  }
}

export const isMagnified = () => (outerView()?.scale ?? 1) > 1;

/** Tells of every change until the returned function is called. */
export function watchMagnified(tell: () => void) {
  const view = outerView();
  view?.addEventListener('resize', tell);
  return () => view?.removeEventListener('resize', tell);
}

/**
 * Whether the browser magnifies the whole page. What takes fingers for itself must then leave a pinch to the browser:
 * the buttons may be out of sight, and nothing else leads back to them.
 */
export const useIsMagnified = () => useSyncExternalStore(watchMagnified, isMagnified);
