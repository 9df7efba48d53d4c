import { useEffect, useState } from 'react';

import { useShell } from '../../core/useShell.ts';

/**
 * Gives the screens that the widgets app opens inside a page their place in the history, so that Back leads through
 * them. Returns the one to open: a page that opens again shows the one on which it was left.
 */
export function useInnerScreens(first: string): string {
  const { rcMessenger, router } = useShell();
  const [opened] = useState(() => ({ first, screen: router.screens.current() ?? first }));

  useEffect(() => {
    const forget = rcMessenger.onReady(() => rcMessenger.on('route:changed', router.screens.changed));
    const stopLeading = router.screens.onMove((screen) => rcMessenger.send('route', screen ?? first));
    return () => {
      forget();
      stopLeading();
    };
  }, [rcMessenger, router, first]);

  return first === opened.first ? opened.screen : first;
}
