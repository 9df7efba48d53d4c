import { useState, type KeyboardEvent } from 'react';

import { moveByArrow, type Spot } from '../../../../shared/moveByArrow.ts';
import { useWayBack } from '../../../../ui/hooks/useWayBack.ts';
import type { SceneStatus } from '../scene/sceneStatus.ts';

/** The arrows move a cross over the model; the other keys act on what lies below it. */
export function useSceneKeys(sceneStatus: SceneStatus) {
  const [cross, setCross] = useState<Spot>({ x: 0.5, y: 0.5 });
  const { onFocus, goBack } = useWayBack();

  function onKeyDown(event: KeyboardEvent) {
    const { key, code, shiftKey, repeat } = event;
    const keyInput = sceneStatus.keyInput.get();
    const next = moveByArrow(cross, key, shiftKey);
    if (key === 'Escape') return goBack();
    if (!keyInput) return;
    if (next) {
      setCross(next);
      keyInput.move(cross, next);
    } else if (key === 'Enter' || key === ' ') {
      if (!repeat) keyInput.press(cross);
    } else if (key === '+') keyInput.zoom(cross, 1);
    else if (key === '-') keyInput.zoom(cross, -1);
    else if (code === 'KeyT') keyInput.label(cross);
    else return;
    event.preventDefault();
  }

  return { cross, keys: { onFocus, onKeyDown, onBlur: () => sceneStatus.keyInput.get()?.lift() } };
}
