import { useCallback, useState } from 'react';

import { useRetry } from './useRetry.ts';

/**
 * Repeats an effect that asks the server for something whose place shows no "Try again". When the answer has got lost
 * the effect calls this function, and runs again with the line, because it depends on it.
 */
export function useLostAnswer(): () => void {
  const [attempt, setAttempt] = useState(0);
  const [lost, setLost] = useState<number>();
  useRetry(lost === attempt ? () => setAttempt(attempt + 1) : undefined);
  return useCallback(() => setLost(attempt), [attempt]);
}
