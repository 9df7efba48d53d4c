import { useEffect } from 'react';

import { useWidgets } from '../../app/useWidgets.ts';

/** Asks for a list when it opens, and whenever somebody comes back to it or to the server: others have shared more since. */
export function useNewest(ask: () => unknown): void {
  const { line } = useWidgets();
  useEffect(() => {
    ask();
    const life = new AbortController();
    const look = () => document.visibilityState === 'visible' && ask();
    document.addEventListener('visibilitychange', look, life);
    line.onBack(ask, life);
    return () => life.abort();
  }, [ask, line]);
}
