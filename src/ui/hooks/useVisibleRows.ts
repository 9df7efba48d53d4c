import { useState, type UIEvent } from 'react';

/** More than fit, so that a key or a quick finger finds the next ones already drawn. */
const SPARE = 10;

/** A height in px, scaled with the reader's font size. */
export const scaledToFont = (height: number) =>
  Math.round((height * parseFloat(getComputedStyle(document.documentElement).fontSize || '16')) / 16);

/** Which rows to draw when the one at `top` is the first in sight, and how many px to keep free around them. */
export function visibleRows(count: number, rowHeight: number, height: number, top: number) {
  const seen = Math.ceil(height / rowHeight);
  const first = Math.max(0, Math.min(top, count - seen) - SPARE);
  const end = Math.min(count, top + seen + SPARE);
  return { first, end, above: first * rowHeight, below: (count - end) * rowHeight };
}

/**
 * Lets a list of thousands draw only what can be seen. Give `onScroll` to the element that scrolls, draw the rows from
 * `first` up to `end`, and keep `above` and `below` px free around them.
 */
export function useVisibleRows(count: number, rowHeight: number, height: number) {
  const [top, setTop] = useState(0);
  return {
    ...visibleRows(count, rowHeight, height, top),
    onScroll: ({ currentTarget }: UIEvent<HTMLElement>) =>
      setTop(Math.floor(currentTarget.scrollTop / rowHeight)),
  };
}
