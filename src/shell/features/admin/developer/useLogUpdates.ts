import { useEffect, useState } from 'react';

import { useShell } from '../../../core/useShell.ts';
import './developmentLogs.ts';

/** Draws again when something was written, once a frame at most. */
export function useLogUpdates(): void {
  const { broadcasts } = useShell();
  const [, setCount] = useState(0);
  useEffect(() => {
    let frame = 0;
    const draw = () => {
      frame = 0;
      setCount((count) => count + 1);
    };
    const stop = broadcasts.on('development:log:update', () => {
      frame ||= requestAnimationFrame(draw);
    });
    return () => {
      stop();
      cancelAnimationFrame(frame);
    };
  }, [broadcasts]);
}
