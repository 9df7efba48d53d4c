import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';

/** A row that may be wider than its place, and the steps through it. `content` is whatever changes its width. */
export function useStrip(content: unknown) {
  const element = useRef<HTMLDivElement>(null);
  const [canGo, setCanGo] = useState({ back: false, on: false });

  const measure = useCallback(() => {
    if (!element.current) return;
    const { scrollLeft, scrollWidth, clientWidth } = element.current;
    // Widths are rounded: a single pixel is no overflow.
    setCanGo({ back: scrollLeft > 1, on: scrollLeft < scrollWidth - clientWidth - 1 });
  }, []);

  useLayoutEffect(measure, [content, measure]);
  useEffect(() => {
    window.addEventListener('resize', measure);
    return () => window.removeEventListener('resize', measure);
  }, [measure]);

  const scroll = (direction: 1 | -1) => {
    const { current } = element;
    current?.scrollBy({ left: direction * current.clientWidth });
  };
  return { element, canGo, measure, scroll };
}
