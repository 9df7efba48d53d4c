import { useCallback, useState, type ReactNode } from 'react';

/** Enough to fill a window. */
const PORTION = 24;

interface GrowingListProps<Entry> {
  entries: Entry[];
  className: string;
  /** Makes it a list by that name, whose entries are `li`. */
  label?: string;
  /** So many were drawn when the list was left. */
  drawn?: number;
  children(entry: Entry, index: number): ReactNode;
}

/** Draws the first cards of a long list, and more whenever its end comes near. */
export function GrowingList<Entry>(props: GrowingListProps<Entry>) {
  const { entries, className, label, drawn = 0, children } = props;
  const [count, setCount] = useState(Math.max(PORTION, drawn));
  const watchEnd = useCallback((end: HTMLDivElement) => {
    const grow = (seen: IntersectionObserverEntry[]) => {
      if (seen.some(({ isIntersecting }) => isIntersecting)) setCount((now) => now + PORTION);
    };
    const observer = new IntersectionObserver(grow, { root: document, rootMargin: '600px' });
    observer.observe(end);
    return () => observer.disconnect();
  }, []);

  const List = label ? 'ul' : 'div';
  return (
    <>
      <List className={className} aria-label={label}>
        {entries.slice(0, count).map(children)}
      </List>
      {count < entries.length && <div key={count} ref={watchEnd} />}
    </>
  );
}
