import { useEffect } from 'react';

import { topmostDialog } from '../../../ui/dialogs/leaveDialog.ts';
import { useWidgets } from '../../app/useWidgets.ts';

/**
 * Asks for a list when it opens, and whenever somebody chooses it again, or comes back to it or to the server: others
 * have shared more since.
 */
export function useNewest(ask: () => unknown): void {
  const { line, shellBridge } = useWidgets();
  useEffect(() => {
    ask();
    const life = new AbortController();
    // What somebody has open above the list stays as they left it.
    const look = () => document.visibilityState === 'visible' && !topmostDialog(document) && ask();
    document.addEventListener('visibilitychange', look, life);
    line.onBack(ask, life);
    shellBridge.on('route', () => void ask(), life);
    return () => life.abort();
  }, [ask, line, shellBridge]);
}
