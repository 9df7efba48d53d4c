import { useEffect, useEffectEvent } from 'react';

import { useShell } from '../core/useShell.ts';

/** Closes a dialog that must not outlive the call. */
export function useCallEnd(onEnd: () => void): void {
  const { broadcasts } = useShell();
  const end = useEffectEvent(onEnd);
  useEffect(() => broadcasts.on('callControl:callEnded', () => end()), [broadcasts]);
}
