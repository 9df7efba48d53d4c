import { useEffect, type RefObject } from 'react';

/** Keeps the browser's menu ("Save picture as …") from opening on the element. */
export function usePreventContextMenu(element: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const shown = element.current;
    const prevent = (event: Event) => event.preventDefault();
    shown?.addEventListener('contextmenu', prevent);
    return () => shown?.removeEventListener('contextmenu', prevent);
  }, [element]);
}
