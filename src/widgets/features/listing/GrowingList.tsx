import { useCallback, useState, type ReactNode } from 'react';

import type { useBookmark } from '../../../ui/hooks/useBookmark.ts';

/** Enough to fill a window. */
const PORTION = 24;

interface GrowingListProps<Entry> {
  entries: Entry[];
  className: string;
  /** Makes it a list by that name, whose entries are `li`. */
  label?: string;
  bookmark: Pick<ReturnType<typeof useBookmark>, 'drawn' | 'entries'>;
  children(entry: Entry, index: number): ReactNode;
}

/** Draws the first cards of a long list, and more whenever its end comes near. */
export function GrowingList<Entry>(props: GrowingListProps<Entry>) {
  const { entries, className, label, bookmark, children } = props;
  const [count, setCount] = useState(Math.max(PORTION, bookmark.drawn));
  const watchEnd = useCallback((end: HTMLDivElement) => {
    const grow = (seen: IntersectionObserverEntry[]) => {
      if (seen.some(({ isIntersecting }) => isIntersecting)) setCount((now) => now + PORTION);
    };
    const observer = new IntersectionObserver(grow, { root: document, rootMargin: '600px' });
    observer.observe(end);
    return () => observer.disconnect();
  }, []);

  if (entries.length === 0) return null;
  const List = label ? 'ul' : 'div';
  return (
    <>
      <List ref={bookmark.entries} className={className} aria-label={label}>
        {entries.slice(0, count).map(children)}
      </List>
      {count < entries.length && <div key={count} ref={watchEnd} />}
    </>
  );
}
