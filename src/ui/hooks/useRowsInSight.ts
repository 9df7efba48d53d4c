import { useEffect, useRef, useState } from 'react';

import { visibleRows } from './useVisibleRows.ts';
import { useWindowSize } from './useWindowSize.ts';

/**
 * Like `useVisibleRows`, for a list that scrolls with the page or the dialog around it. Give `list` to the element that
 * holds the rows.
 */
export function useRowsInSight<List extends HTMLElement>(count: number, rowHeight: number) {
  const list = useRef<List>(null);
  const [top, setTop] = useState(0);
  const { height } = useWindowSize();

  useEffect(() => {
    const look = () => {
      const above = -(list.current?.getBoundingClientRect().top ?? 0);
      setTop(Math.max(0, Math.floor(above / rowHeight)));
    };
    look();
    // Whichever element scrolls: its event doesn't rise, but passes here on its way down.
    document.addEventListener('scroll', look, { capture: true, passive: true });
    return () => document.removeEventListener('scroll', look, { capture: true });
  }, [rowHeight]);

  return { list, ...visibleRows(count, rowHeight, height, top) };
}
