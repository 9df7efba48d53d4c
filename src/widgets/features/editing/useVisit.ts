import { useEffectEvent, useLayoutEffect } from 'react';

import type { Readable } from '../../../shared/state.ts';
import { useKit } from '../../../ui/kit.ts';
import { useTexts } from '../../app/useWidgets.ts';

interface Visited {
  /** Returns what closes it. */
  open(): (() => void) | void;
  visit: Readable<{ obstacle?: string }>;
}

/** Opens an editor for as long as its page shows. Whoever can't go on with their edit reads why, on the list behind it. */
export function useVisit({ open, visit }: Visited): void {
  const { notify } = useKit();
  const t = useTexts();
  const tell = useEffectEvent(() => {
    const { obstacle } = visit.get();
    if (obstacle) notify(t(obstacle), 'warning');
  });
  useLayoutEffect(() => {
    const forget = visit.watch(tell);
    const close = open();
    return () => {
      forget();
      close?.();
    };
  }, [open, visit]);
}
