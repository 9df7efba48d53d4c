import { useEffect, useEffectEvent } from 'react';

import { loadCode } from '../../shared/loadCode.ts';

/** Shows what a cleaner, which comes on first use, makes of a stored text. Without it nothing shows. */
export function useCleaned<Clean>(
  stored: string,
  loadCleaner: () => Promise<(stored: string) => Clean>,
  show: (clean: Clean | null) => void,
): void {
  const load = useEffectEvent(() => loadCode(loadCleaner));
  const tell = useEffectEvent(show);
  useEffect(() => {
    let isCurrent = true;
    load()
      .then((clean) => isCurrent && tell(clean(stored)))
      .catch(() => isCurrent && tell(null));
    return () => {
      isCurrent = false;
    };
  }, [stored]);
}
