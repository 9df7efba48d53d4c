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

/** The Escape that closes one of the toolbar's lists is not the dialog's either. */
export function keepEscapeOfLists(box: HTMLElement): void {
  for (const picker of box.querySelectorAll<HTMLElement>('.ql-picker')) {
    let wasOpen = false;
    picker.addEventListener('keydown', () => (wasOpen = picker.matches('.ql-expanded')), { capture: true });
    picker.addEventListener('keydown', (press) => {
      if (press.key === 'Escape' && wasOpen) press.stopPropagation();
    });
  }
}
