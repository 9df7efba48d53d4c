import { useEffect, useEffectEvent } from 'react';

import type { Control } from './controls.ts';

const COPY_AND_PASTE = 'CV';

/** Reads the letter from the key's code, so that it is the same on keyboards of other scripts. */
const characterOf = ({ keyCode }: KeyboardEvent) => String.fromCharCode(keyCode);

function swallowBrowserKeys(event: KeyboardEvent) {
  const hasCommandKey = navigator.platform.startsWith('Mac') ? event.metaKey : event.ctrlKey;
  // Windows reports AltGr, which types "@" and "€", as Ctrl with Alt.
  if (!hasCommandKey || event.altKey || COPY_AND_PASTE.includes(characterOf(event))) return;
  event.preventDefault();
  event.stopPropagation();
}

/** A released key presses its button. The browser's own shortcuts, zoom and menu would get in the way of Ctrl. */
export function useShortcuts(controls: Control[], areOff: () => boolean) {
  const release = useEffectEvent((event: KeyboardEvent) => {
    const { target } = event;
    const isElsewhere = target instanceof Element && target.closest('input, textarea, .side-panel');
    if (isElsewhere || areOff()) return;
    const control = controls.find(({ keys }) => keys?.includes(characterOf(event)));
    if (control && control.isEnabled !== false) control.run();
  });

  useEffect(() => {
    const life = new AbortController();
    const first = { capture: true, passive: false, signal: life.signal };
    /** The key of a shortcut such as Ctrl+C. Ctrl may be released first. */
    let combined: number | undefined;
    const press = (event: KeyboardEvent) => {
      const isCombined = event.ctrlKey || event.shiftKey || event.metaKey;
      if (!event.repeat) combined = isCombined ? event.keyCode : undefined;
      swallowBrowserKeys(event);
    };
    document.addEventListener('keydown', press, first);
    document.addEventListener('keyup', (event) => event.keyCode !== combined && release(event), first);
    document.addEventListener('wheel', (event) => event.ctrlKey && event.preventDefault(), first);
    document.addEventListener('contextmenu', (event) => event.preventDefault(), first);
    return () => life.abort();
  }, []);
}
