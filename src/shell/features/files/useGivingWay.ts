import { useEffect, useEffectEvent } from 'react';

import { useShell } from '../../core/useShell.ts';

declare module '../../core/broadcasts.ts' {
  interface BroadcastMessages {
    /** The id of its feature. */
    'files:listOpened': string;
  }
}

/** Each dropped file opens its list. Those below would show old entries, and have to be closed one by one. */
export function useGivingWay(list: string, giveWay: () => void): void {
  const { broadcasts } = useShell();
  const hear = useEffectEvent((opened: string) => {
    if (opened === list) giveWay();
  });
  useEffect(() => {
    broadcasts.send('files:listOpened', list);
    return broadcasts.on('files:listOpened', (opened) => hear(opened));
  }, [broadcasts, list]);
}
