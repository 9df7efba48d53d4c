import type { KeyboardEvent, MouseEvent } from 'react';

/**
 * Makes many items one stop of the Tab key: `steps` says how far each key moves the focus among them.
 * From the box itself it goes to the item at `entrance`.
 */
export function stepFocus(
  event: KeyboardEvent,
  selector: string,
  steps: Record<string, number>,
  entrance = 0,
) {
  const step = steps[event.key];
  if (!step) return;
  event.preventDefault();
  const items = [...event.currentTarget.querySelectorAll<HTMLElement>(selector)];
  const place = items.findIndex((item) => item.contains(document.activeElement));
  (place < 0 ? items.at(entrance) : items[place + step])?.focus();
}

/** For a button beside the text field: its press leaves a phone's keyboard open. */
export const keepFocus = (event: MouseEvent): void => event.preventDefault();
