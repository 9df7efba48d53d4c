import { createContext, useCallback, useRef, useState } from 'react';

import { plainKit, useKit } from '../kit.ts';

/** Bookmark name for the view's only list. */
export const ListName = createContext('');

/** What moves when the element is scrolled. */
export function scrollerOf(element: Element): Element {
  for (let one = element.parentElement; one; one = one.parentElement)
    if (one !== document.body && /auto|scroll/.test(getComputedStyle(one).overflowY)) return one;
  return document.scrollingElement ?? document.documentElement;
}

/**
 * Keeps a list where it was: what somebody has sought and chosen in it, and how far they have come. It is so again after
 * an edit, a look at an entry, Back or a call. Whoever opens the list from the menu begins anew. One without a name, as in
 * a dialog to choose from, always does.
 */
export function useBookmark<View extends object>(list: string, initial: View) {
  const kit = useKit();
  const bookmarks = list ? kit.bookmarks : plainKit.bookmarks;
  const [left] = useState(() => bookmarks.find(list) ?? {});
  const [view, setView] = useState<View>({ ...initial, ...left.view });
  const chosen = useRef(view);
  const isBack = useRef(false);

  const keep = useCallback(
    (next: View) => {
      chosen.current = next;
      bookmarks.keep(list, { view: next });
    },
    [bookmarks, list],
  );
  const change = useCallback(
    (next: View) => {
      setView(next);
      keep(next);
    },
    [keep],
  );

  const entries = useCallback(
    (element: HTMLElement | null) => {
      if (!element || !list) return undefined;
      // The element may scroll them itself.
      const scroller = scrollerOf(element.firstElementChild ?? element);
      let frame = 0;
      if (!isBack.current) {
        const restore = () => (scroller.scrollTop = left.top ?? 0);
        restore();
        // What stands above the list may get its height only with the next drawing.
        frame = requestAnimationFrame(() => (frame = requestAnimationFrame(restore)));
      }
      isBack.current = true;
      const note = () =>
        bookmarks.keep(list, {
          view: chosen.current,
          top: scroller.scrollTop,
          drawn: element.childElementCount,
        });
      const moved = scroller === document.scrollingElement ? document : scroller;
      moved.addEventListener('scroll', note, { passive: true });
      return () => {
        cancelAnimationFrame(frame);
        moved.removeEventListener('scroll', note);
      };
    },
    [bookmarks, left, list],
  );

  return {
    view,
    change,
    /** For a view that has a state of its own. */
    keep,
    /** The `ref` of the element whose children are the entries. It is drawn once they are there. */
    entries,
    /** So many were drawn when the list was left. */
    drawn: left.drawn ?? 0,
  };
}
