import { useEffect, useEffectEvent, useState } from 'react';

import { useShell } from '../../../core/useShell.ts';

export interface ServerText {
  phase: 'loading' | 'loaded' | 'failed';
  text: string;
  retry(): void;
}

const LOADING = { phase: 'loading', text: '' } as const;

/** What `load` brings; asked when the dialog opens. */
export function useServerText(load: (signal: AbortSignal) => Promise<string>): ServerText {
  const { logger } = useShell();
  const [answer, setAnswer] = useState<Omit<ServerText, 'retry'>>(LOADING);
  const { phase } = answer;

  const ask = useEffectEvent(load);
  useEffect(() => {
    if (phase !== 'loading') return;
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
  }, [logger, phase]);
  return { ...answer, retry: () => setAnswer(LOADING) };
}
