import { useEffect } from 'react';

import { topmostDialog } from '../../../ui/dialogs/leaveDialog.ts';
import { useWidgets } from '../../app/useWidgets.ts';

/** Without what says how the page opens. */
export const pageOf = (route: string) => route.split('?', 1)[0];

/**
 * Asks for a list when it opens, and whenever somebody chooses it again, or comes back to it or to the server: others
 * have shared more since.
 */
export function useNewest(ask: () => unknown): void {
  const { line, router, shellBridge } = useWidgets();
  useEffect(() => {
    ask();
    const here = pageOf(router.path.get());
    const life = new AbortController();
    // What somebody has open above the list stays as they left it.
    const look = () => document.visibilityState === 'visible' && !topmostDialog(document) && ask();
    document.addEventListener('visibilitychange', look, life);
    line.onBack(ask, life);
    // The list still hears the way that leads into a call, where its answer would only be in the way.
    shellBridge.on('route', (next) => void (pageOf(next) === here && ask()), life);
    return () => life.abort();
  }, [ask, line, router, shellBridge]);
}
