import { isComposing } from '../inputs/isComposing.ts';

/**
 * Tab indents the text; after Escape it goes on to the next control. A second Escape belongs to the dialog. A person
 * who came by Tab and has done nothing here since is only passing, and so goes on with the next Tab.
 */
export function leaveByKeys(area: HTMLElement): void {
  let isLeaving = false;
  let isPassing = false;
  let isIndenting = false;
  const watch = (press: KeyboardEvent) => {
    if (press.key === 'Shift' || isComposing(press)) return;
    const isTab = press.key === 'Tab';
    if (isTab ? isLeaving || isPassing : press.key === 'Escape' && !isLeaving)
      press.stopImmediatePropagation();
    // A native dialog closes unless the key is taken.
    if (press.key === 'Escape' && !isLeaving) press.preventDefault();
    isIndenting = isTab;
    isLeaving = press.key === 'Escape';
    isPassing = false;
  };
  area.addEventListener('keydown', watch, { capture: true });
  // The key that led here went down elsewhere.
  area.addEventListener('keyup', ({ key }) => {
    if (key === 'Tab') isPassing = !isIndenting;
  });
  area.addEventListener('pointerdown', () => (isPassing = false));
  area.addEventListener('focusout', () => (isLeaving = isPassing = isIndenting = false));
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
