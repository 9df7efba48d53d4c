import { useState, type KeyboardEvent } from 'react';

const steps: Record<string, (at: number, count: number) => number> = {
  ArrowRight: (at, count) => Math.min(at + 1, count - 1),
  ArrowLeft: (at) => Math.max(at - 1, 0),
  Home: () => 0,
  End: (_, count) => count - 1,
};

/**
 * The marks of a chart are one stop for the Tab key; the arrow keys walk through them. `pointed` is the one under the pointer
 * or with the focus. Spread `markAt(index)` on each mark.
 */
export function useMarks(count: number) {
  const [stop, setStop] = useState(0);
  const [pointed, setPointed] = useState<number>();
  const current = Math.min(stop, count - 1);

  const walk = (event: KeyboardEvent<SVGGElement>) => {
    const next = steps[event.key]?.(current, count);
    if (next === undefined) return;
    event.preventDefault();
    const marks = event.currentTarget.parentElement!.querySelectorAll<SVGGElement>(':scope > [data-mark]');
    marks[next]?.focus();
  };

  return {
    pointed: pointed !== undefined && pointed < count ? pointed : undefined,
    leave: () => setPointed(undefined),
    markAt: (index: number) => ({
      'data-mark': true,
      tabIndex: index === current ? 0 : -1,
      onPointerEnter: () => setPointed(index),
      onFocus: () => {
        setStop(index);
        setPointed(index);
      },
      onKeyDown: walk,
    }),
  };
}

/** Moves the focus to the marks that are drawn after a press on a key. */
export function focusMark(drawing: SVGSVGElement | null) {
  requestAnimationFrame(() => drawing?.querySelector<SVGGElement>('[data-mark][tabindex="0"]')?.focus());
}
