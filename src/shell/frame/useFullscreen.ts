import { useEffect, useState } from 'react';

import { useShell } from '../core/useShell.ts';

declare module '../core/broadcasts.ts' {
  interface BroadcastMessages {
    /** `feature` is the page that asks; one that no longer shows is not heard. */
    'react:feature:set-fullscreen': { feature: string; enabled: boolean };
  }
}

/** True while the screen of the current page wants the window for itself. The next page always has its bars. */
export function useFullscreen(): boolean {
  const { broadcasts, router } = useShell();
  const [isFullscreen, setFullscreen] = useState(false);

  useEffect(() => {
    const forget = broadcasts.on('react:feature:set-fullscreen', ({ feature, enabled }) => {
      if (feature === router.current.get()?.name) setFullscreen(enabled);
    });
    const stop = router.after(() => setFullscreen(false));
    return () => {
      forget();
      stop();
    };
  }, [broadcasts, router]);

  return isFullscreen;
}
