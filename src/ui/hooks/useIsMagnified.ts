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

/** Tells of every change until the returned function is called, or this page is gone. */
export function watchMagnified(tell: () => void) {
  const life = new AbortController();
  const { signal } = life;
  outerView()?.addEventListener('resize', tell, { signal });
  // The outer window would keep all of a frame that was taken away. A persisted page can come back.
  addEventListener('pagehide', ({ persisted }) => persisted || life.abort(), { signal });
  return () => life.abort();
}

/**
 * Whether the browser magnifies the whole page. What takes fingers for itself must then leave a pinch to the browser:
 * the buttons may be out of sight, and nothing else leads back to them.
 */
export const useIsMagnified = () => useSyncExternalStore(watchMagnified, isMagnified);
