import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';

import { isScrolledUp } from './rules.ts';

/**
 * Keeps the list at its end and the read mark at the newest message, unless the member reads further up:
 * then the list stays put, and `badge`, the number on the arrow, counts what came meanwhile.
 */
export function useReading(count: number, markRead: (count: number) => void) {
  const area = useRef<HTMLDivElement>(null);
  const [isAway, setAway] = useState(false);
  const [badge, setBadge] = useState(0);
  const drawnCount = useRef(count);
  const lastTop = useRef(0);

  function arrive() {
    if (badge > 0) markRead(count);
    setAway(false);
    setBadge(0);
  }

  function showEnd() {
    const list = area.current;
    if (!list) return;
    list.scrollTop = list.scrollHeight;
    lastTop.current = list.scrollTop;
  }

  const follow = useEffectEvent(() => {
    if (!isAway) showEnd();
  });
  const hear = useEffectEvent(() => (isAway ? setBadge(badge + 1) : markRead(count)));

  useLayoutEffect(() => {
    if (count > drawnCount.current) hear();
    drawnCount.current = count;
    follow();
  }, [count]);

  // A divider, the emoji menu and a phone's keyboard move the end out of sight too.
  useEffect(() => {
    const list = area.current;
    if (!list) return;
    const sizes = new ResizeObserver(() => follow());
    for (const element of [list, ...list.children]) sizes.observe(element);
    return () => sizes.disconnect();
  }, []);

  return {
    area,
    isAway,
    badge,
    scrollToEnd() {
      arrive();
      showEnd();
    },
    onScroll() {
      const list = area.current;
      if (!list) return;
      // The event of the list's own scrolling comes late, when the end may have moved on again.
      const hasMovedUp = list.scrollTop < lastTop.current;
      lastTop.current = list.scrollTop;
      if (!isScrolledUp(list)) arrive();
      else if (hasMovedUp) setAway(true);
    },
  };
}
