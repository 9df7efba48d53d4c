import { useEffect, useRef } from 'react';

/** Moves the focus to a place from which the keys and a screen reader go on. */
export function focusPage(place: HTMLElement): void {
  place.tabIndex = -1;
  place.dataset.page = '';
  place.focus({ preventScroll: true });
}

/** The button that opened a dialog gets the focus back, unless it has gone meanwhile. */
export function catchFocus() {
  const page = document.querySelector('main');
  if (page && document.activeElement === document.body && document.hasFocus()) focusPage(page);
}

/**
 * After a change of page the keys and a screen reader go on at the new one, which `selector` finds.
 * The focus stays where that page or a dialog has put it, and outside a frame that doesn't have it.
 */
export function usePageFocus(page: string | undefined, selector: string) {
  const shown = useRef(page);
  useEffect(() => {
    if (page === undefined) return;
    const before = shown.current ?? page;
    shown.current = page;
    const place = document.querySelector<HTMLElement>(selector);
    if (page === before || !place || !document.hasFocus()) return;
    if (document.activeElement?.closest(`${selector}, [aria-modal]`)) return;
    focusPage(place);
  }, [page, selector]);
}
