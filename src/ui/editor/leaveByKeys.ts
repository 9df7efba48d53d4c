/** In the text Tab indents; after Escape it goes on to the next control. A second Escape is the dialog's. */
export function leaveByKeys(area: HTMLElement): void {
  let isLeaving = false;
  const watch = (press: KeyboardEvent) => {
    if (press.key === 'Shift' || press.isComposing) return;
    if (press.key === (isLeaving ? 'Tab' : 'Escape')) press.stopImmediatePropagation();
    // A native dialog closes unless the key is taken.
    if (press.key === 'Escape' && !isLeaving) press.preventDefault();
    isLeaving = press.key === 'Escape';
  };
  area.addEventListener('keydown', watch, { capture: true });
  area.addEventListener('focusout', () => (isLeaving = false));
}
