import { useEffect, useState } from 'react';

import { focusedControl } from './focusedControl.ts';
import { LISTS } from './leaveDialog.ts';

interface Opener {
  control: HTMLElement | null;
  /** The opener of the window in which the control stood. */
  below: Opener | undefined;
}

/** What opened each of the open windows; the topmost stands last. */
const open = new Set<Opener>();

/** On glasses the key that closes a window may be pressed once more: it must not end a call then. */
const isForStepsOnly = (control: HTMLElement | null): boolean =>
  control?.matches('.vuzix [vuzix-by-step]') ?? false;

const takesFocus = (control: HTMLElement | null) => {
  if (isForStepsOnly(control)) return false;
  // The page has gone on since, or stood still: it must not jump to where the window was opened.
  control?.focus({ preventScroll: true });
  return control !== document.body && control?.ownerDocument.activeElement === control;
};

/** A window may have closed below the one that it opened: then the focus goes back to where that one came from. */
function giveBack(opener: Opener) {
  let next: Opener | undefined = opener;
  while (next && !takesFocus(next.control))
    next = next.below && !open.has(next.below) ? next.below : undefined;
}

function enter(opener: Opener) {
  // A menu that has closed with the same press gave the focus back to its button.
  if (opener.control?.closest(LISTS)) opener.control = focusedControl();
  open.add(opener);
}

/** Remembers what had the focus before a window was drawn. */
export function useOpener(): Pick<HTMLElement, 'focus'> {
  const [opener] = useState<Opener>(() => ({ control: focusedControl(), below: [...open].at(-1) }));
  const [way] = useState(() => ({ focus: () => giveBack(opener) }));
  useEffect(() => {
    enter(opener);
    return () => void open.delete(opener);
  }, [opener]);
  return way;
}
