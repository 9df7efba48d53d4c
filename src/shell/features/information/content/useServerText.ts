import { useEffect, useEffectEvent, useState } from 'react';

import { useShell } from '../../../core/useShell.ts';

export interface ServerText {
  phase: 'loading' | 'loaded' | 'failed';
  text: string;
}

/** What `load` brings; asked once, when the dialog opens. */
export function useServerText(load: (signal: AbortSignal) => Promise<string>): ServerText {
  const { logger } = useShell();
  const [answer, setAnswer] = useState<ServerText>({ phase: 'loading', text: '' });

  const ask = useEffectEvent(load);
  useEffect(() => {
    const life = new AbortController();
    ask(life.signal).then(
      (text) => setAnswer({ phase: 'loaded', text }),
      (error) => {
        if (life.signal.aborted) return;
        logger.error('Unable to load content', error);
        setAnswer({ phase: 'failed', text: '' });
      },
    );
    return () => life.abort();
  }, [logger]);
  return answer;
}
