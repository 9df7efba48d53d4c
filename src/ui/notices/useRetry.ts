import { useEffectEvent, useLayoutEffect } from 'react';

import { useKit } from '../kit.ts';

/** What has failed for want of a line is tried again once that is back, without a press. */
export function useRetry(retry: (() => void) | undefined): void {
  const { isLineUp } = useKit();
  const act = useEffectEvent(() => isLineUp.get() && retry?.());
  // Before the notice is painted: a line that is back in the next moment counts, too.
  useLayoutEffect(() => isLineUp.watch(() => act()), [isLineUp]);
}
