import { useEffect, useLayoutEffect, useRef, useState, type RefObject } from 'react';

import type { Conversation, Reading } from './conversation.ts';

type Direction = 'up' | 'down';

/** In ms: between two moves of the window, and until the way back to the latest message is offered. */
const PACE = 100;
const REST = 1000;

/** In px: so near the end, the view follows what is added. */
const AT_END = 8;

/** At the very top they move nothing, and no scroll event tells of them. */
const UP_KEYS = ['ArrowUp', 'PageUp', 'Home'];

const leftBelow = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) =>
  scrollHeight - scrollTop - clientHeight;

const rowsOf = (area: HTMLElement) => [...area.querySelectorAll<HTMLElement>('[data-key]')];

/**
 * Opens the conversation in its area and moves its window as people scroll. Whatever is added or dropped, what they
 * read stays where it is. True while they rest away from the end.
 */
export function useScrolling(
  ref: RefObject<HTMLElement | null>,
  conversation: Conversation,
  reading: Reading,
) {
  const [isAway, setAway] = useState(false);
  const seen = useRef({ top: 0, isAtEnd: true, goal: reading.goal, places: new Map<HTMLElement, number>() });

  useLayoutEffect(() => {
    const area = ref.current;
    if (!area) return;
    const { goal } = reading;
    const before = seen.current;
    const rows = rowsOf(area);
    const isNewGoal = goal !== before.goal;
    // A row may also have grown: the notice of a deletion takes more lines than a short message did.
    const isLonger = area.scrollTop >= before.top && leftBelow(area) > AT_END;
    const isAdded = !before.places.has(rows.at(-1)!);
    const follows = before.isAtEnd && reading.start === null && (isAdded || isLonger);
    const wanted = isNewGoal && rows.find(({ dataset }) => dataset.key === goal.message);

    if (wanted) wanted.scrollIntoView({ block: 'center' });
    else if (isNewGoal || follows) area.scrollTop = area.scrollHeight;
    else {
      const kept =
        rows.find((row) => (before.places.get(row) ?? -1) >= before.top) ??
        rows.findLast((row) => before.places.has(row));
      const shift = kept ? kept.offsetTop - before.places.get(kept)! : 0;
      if (shift !== 0) area.scrollTop = before.top + shift;
    }
    const places = new Map(rows.map((row) => [row, row.offsetTop]));
    seen.current = { top: area.scrollTop, isAtEnd: leftBelow(area) <= AT_END, goal, places };
  }, [ref, reading]);

  useEffect(() => {
    const area = ref.current;
    if (!area) return;
    const life = new AbortController();
    const passive = { passive: true, signal: life.signal };
    const edge = Math.round(area.clientHeight / 4);
    let direction: Direction = 'down';
    let touchStart = 0;
    let height = area.clientHeight;
    let pacing: ReturnType<typeof setTimeout> | undefined;
    let resting: ReturnType<typeof setTimeout> | undefined;

    const isScrolledAway = () =>
      leftBelow(area) > edge || !conversation.windowOf(conversation.reading.get()).isLatest;

    const act = () => {
      pacing = undefined;
      if ((direction === 'up' ? area.scrollTop : leftBelow(area)) > edge) return;
      // Reaching the end of an older window is no wish to follow the newest message.
      if (isScrolledAway()) seen.current.isAtEnd = false;
      conversation.move(direction);
    };

    function notice(towards: Direction | undefined) {
      setAway(false);
      clearTimeout(resting);
      resting = setTimeout(() => setAway(isScrolledAway()), REST);
      if (!towards) return;
      direction = towards;
      pacing ??= setTimeout(act, PACE);
    }

    area.addEventListener(
      'scroll',
      () => {
        const top = Math.max(0, Math.min(area.scrollTop, area.scrollHeight - area.clientHeight));
        const moved = top - seen.current.top;
        // A turned screen scrolls too, and is nobody's wish to leave the end.
        const stays = seen.current.isAtEnd && (moved === 0 || area.clientHeight !== height);
        Object.assign(seen.current, {
          top,
          isAtEnd: stays || (leftBelow(area) <= AT_END && !isScrolledAway()),
        });
        notice(moved === 0 ? undefined : moved > 0 ? 'down' : 'up');
      },
      passive,
    );
    area.addEventListener('wheel', ({ deltaY }) => notice(deltaY > 0 ? 'down' : 'up'), passive);
    area.addEventListener('touchstart', ({ touches }) => (touchStart = touches[0]?.clientY ?? 0), passive);
    area.addEventListener(
      'touchmove',
      ({ touches }) => notice(touchStart > (touches[0]?.clientY ?? 0) ? 'down' : 'up'),
      passive,
    );
    area.addEventListener('keydown', ({ key }) => UP_KEYS.includes(key) && notice('up'), passive);

    // A keyboard that opens, or a growing input, must not cover the last message.
    const resizing = new ResizeObserver(() => {
      height = area.clientHeight;
      if (seen.current.isAtEnd) area.scrollTop = area.scrollHeight;
      seen.current.places = new Map(rowsOf(area).map((row) => [row, row.offsetTop]));
    });
    resizing.observe(area);
    conversation.open({ height: area.clientHeight, isScrolledAway }, life.signal);

    return () => {
      life.abort();
      resizing.disconnect();
      clearTimeout(pacing);
      clearTimeout(resting);
    };
  }, [ref, conversation]);

  return isAway;
}
