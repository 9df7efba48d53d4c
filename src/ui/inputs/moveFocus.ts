import type { KeyboardEvent } from 'react';

const STEPS: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 };

/** The arrows lead to the next box in the list that can be changed, so that Tab needs to stop at one only. */
export function moveFocus(event: KeyboardEvent<HTMLElement>) {
  const step = STEPS[event.key];
  if (!step) return;
  const boxes = [...event.currentTarget.querySelectorAll<HTMLElement>('.checkbox:not(:disabled)')];
  const place = boxes.findIndex((box) => box === event.target);
  if (place < 0) return;
  event.preventDefault();
  boxes[place + step]?.focus();
}
