import { useEffect, useEffectEvent } from 'react';

import { useShell } from '../../../core/useShell.ts';

/** Closes a dialog that must not outlive the person's right to its feature. */
export function useWithdrawal(id: string, onWithdrawn: () => void): void {
  const { broadcasts, feature } = useShell();
  const look = useEffectEvent(() => feature.getFeature(id).isAccessable() || onWithdrawn());
  useEffect(() => broadcasts.on('features:updated', () => look()), [broadcasts]);
}
