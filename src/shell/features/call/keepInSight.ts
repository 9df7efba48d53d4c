import { focusedControl } from '../../../ui/dialogs/focusedControl.ts';

/** Lower than any keyboard, higher than the bars that browsers slide in. */
const KEYBOARD = 120;

type View = Pick<VisualViewport, 'addEventListener' | 'height' | 'offsetTop' | 'scale'>;

/** A phone's keyboard covers the page without making it smaller: the page keeps to what is left, until `signal` ends. */
export function keepInSight(page: HTMLElement, signal: AbortSignal, view: View | null = visualViewport) {
  function fit() {
    // A person who has zoomed in looks at a part of the page on purpose.
    const isCovered = view?.scale === 1 && innerHeight - view.height > KEYBOARD;
    const before = page.style.height;
    page.style.top = isCovered ? `${view.offsetTop}px` : '';
    page.style.height = isCovered ? `${view.height}px` : '';
    // The field that brought the keyboard may lie below the new end of a list.
    if (isCovered && page.style.height !== before) focusedControl()?.scrollIntoView({ block: 'nearest' });
  }
  for (const change of ['resize', 'scroll'] as const) view?.addEventListener(change, fit, { signal });
}
