import type { FocusEvent, HTMLAttributes, KeyboardEvent } from 'react';

import { scrollerOf } from '../hooks/useBookmark.ts';
import { useKit } from '../kit.ts';

const WAYS: Record<string, number> = { ArrowRight: 1, ArrowLeft: -1 };

/** Shows its first lines, or the last ones to those who come back. By itself the browser would show the middle. */
function begin({ currentTarget: text, relatedTarget: before }: FocusEvent) {
  const isBack = before && text.compareDocumentPosition(before as Element) & Node.DOCUMENT_POSITION_FOLLOWING;
  text.scrollIntoView({ block: isBack ? 'end' : 'start', behavior: 'instant' });
}

/** Scrolls on by half a view. The step to the next control waits until the text has ended. */
function readOn(event: KeyboardEvent) {
  const way = WAYS[event.key];
  if (!way) return;
  const { top, bottom } = event.currentTarget.getBoundingClientRect();
  const hasMore = way > 0 ? bottom > window.innerHeight * 0.7 : top < window.innerHeight * 0.3;
  if (!hasMore) return;
  const scroller = scrollerOf(event.currentTarget);
  const before = scroller.scrollTop;
  scroller.scrollBy({ top: (way * window.innerHeight) / 2, behavior: 'instant' });
  if (scroller.scrollTop !== before) event.stopPropagation();
}

/** A text that glasses with two keys read to its end, however low their screen is. */
export function ReadableText(props: HTMLAttributes<HTMLDivElement>) {
  const { isVuzix, isHmt1 } = useKit();
  const reading = isVuzix && !isHmt1 && { onFocus: begin, onKeyUp: readOn };
  return <div {...props} {...reading} tabIndex={-1} vuzix-focus="true" />;
}
