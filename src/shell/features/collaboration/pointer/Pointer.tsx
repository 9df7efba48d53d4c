import { useEffect, useRef } from 'react';

import { useShell } from '../../../core/useShell.ts';
import type { CallVideos } from './rules.ts';
import { showRings } from './showRings.ts';

import './pointer.css';

/**
 * Rings over a picture that fills the window, for hosts on which it cannot be copied into a canvas.
 * Nothing opens it: people point in `widgets/features/conference/stage/PointerOverlay.tsx`.
 */
export function Pointer({ local, remote }: CallVideos) {
  const shell = useShell();
  const canvas = useRef<HTMLCanvasElement>(null);

  useEffect(() => {
    const life = new AbortController();
    if (canvas.current) showRings(shell, canvas.current, { local, remote }, life.signal);
    return () => life.abort();
  }, [shell, local, remote]);

  return (
    <div className="pointer-view">
      <canvas ref={canvas} id="pointer-canvas" width={0} height={0} />
    </div>
  );
}
