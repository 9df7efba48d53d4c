import { useEffect, type RefObject } from 'react';

import { isWriting } from './focusedControl.ts';
import { isFrameCovered, topmostDialog } from './leaveDialog.ts';

const CONTROLS = 'a[href], button, input, select, textarea, iframe, video[controls], [tabindex]';

const tabStops = (box: HTMLElement) =>
  [...box.querySelectorAll<HTMLElement>(CONTROLS)].filter(
    (control) => !control.matches(':disabled, [tabindex="-1"]') && control.getClientRects().length > 0,
  );

/**
 * Keeps the focus in a box at the end of the page, and gives it back afterwards.
 * What opens later stands behind it in the page and lies above it: that may have the focus.
 * A box that opens or closes `isBeside` the page doesn't take the focus from a field in which somebody writes.
 */
export function useFocusInside(
  ref: RefObject<HTMLElement | null>,
  opener: Pick<HTMLElement, 'focus'> | null,
  isBeside?: RefObject<boolean>,
) {
  useEffect(() => {
    const box = ref.current;
    if (!box) return;

    const sharesPage = () => box.getAttribute('aria-modal') === 'false';
    const takeBack = () => {
      const focused = document.activeElement ?? document.body;
      // News lie on every window, though they stand before it in the page.
      if (sharesPage() || focused.closest('body > output')) return;
      const place = box.compareDocumentPosition(focused);
      if (place & Node.DOCUMENT_POSITION_PRECEDING) box.focus();
    };
    const goRound = (event: KeyboardEvent) => {
      if (event.key !== 'Tab' || sharesPage()) return;
      const stops = event.shiftKey ? tabStops(box).toReversed() : tabStops(box);
      if (event.target !== box && event.target !== stops.at(-1)) return;
      event.preventDefault();
      stops[0]?.focus();
    };

    // Somebody may be writing in what covers the frame.
    if (!isFrameCovered() && (!isBeside?.current || !isWriting())) takeBack();
    document.addEventListener('focusin', takeBack);
    // No event tells that the control with the focus has gone, and Escape would be heard nowhere.
    const look = setInterval(() => {
      const isLost = document.activeElement === document.body && document.hasFocus();
      if (isLost && topmostDialog(document) === box) box.focus();
    }, 100);
    box.addEventListener('keydown', goRound);
    return () => {
      clearInterval(look);
      document.removeEventListener('focusin', takeBack);
      box.removeEventListener('keydown', goRound);
      if (!isFrameCovered() && (!isBeside || !isWriting())) opener?.focus();
    };
  }, [ref, opener, isBeside]);
}
