import { useState, type KeyboardEvent } from 'react';

import { afterArrow, type Spot } from '../../../../shared/afterArrow.ts';
import { useWayBack } from '../../../../ui/hooks/useWayBack.ts';
import type { Desk } from '../scene/desk.ts';

/** The arrows move a cross over the model; the other keys act on what lies below it. */
export function useSceneKeys(desk: Desk) {
  const [cross, setCross] = useState<Spot>({ x: 0.5, y: 0.5 });
  const { onFocus, goBack } = useWayBack();

  function onKeyDown(event: KeyboardEvent) {
    const { key, code, shiftKey, repeat } = event;
    const hand = desk.keyHand.get();
    const next = afterArrow(cross, key, shiftKey);
    if (key === 'Escape') return goBack();
    if (!hand) return;
    if (next) {
      setCross(next);
      hand.move(cross, next);
    } else if (key === 'Enter' || key === ' ') {
      if (!repeat) hand.press(cross);
    } else if (key === '+') hand.zoom(cross, 1);
    else if (key === '-') hand.zoom(cross, -1);
    else if (code === 'KeyT') hand.label(cross);
    else return;
    event.preventDefault();
  }

  return { cross, keys: { onFocus, onKeyDown, onBlur: () => desk.keyHand.get()?.lift() } };
}
