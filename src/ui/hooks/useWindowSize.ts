import { useSyncExternalStore } from 'react';

const watch = (tell: () => void) => {
  window.addEventListener('resize', tell);
  return () => window.removeEventListener('resize', tell);
};

/** The window's size in px; the screen draws again when it changes. */
export function useWindowSize(): { width: number; height: number } {
  const width = useSyncExternalStore(watch, () => window.innerWidth);
  const height = useSyncExternalStore(watch, () => window.innerHeight);
  return { width, height };
}
