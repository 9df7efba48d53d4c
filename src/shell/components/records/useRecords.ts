import { useCallback, useEffect, useRef, useState } from 'react';

import { useShell } from '../../core/useShell.ts';

export type Records<Item> = Item[] | 'loading' | 'failed';

/**
 * A list from the server. It loads at once, and again with `load`; the latest question wins, and what is there stays
 * until its answer has come. `fetchAll` must not change from one drawing to the next.
 */
export function useRecords<Item>(fetchAll: (signal: AbortSignal) => Promise<Item[]>) {
  const { logger } = useShell();
  const [records, setRecords] = useState<Records<Item>>('loading');
  const question = useRef<AbortController>(null);

  const load = useCallback(async () => {
    question.current?.abort();
    const { signal } = (question.current = new AbortController());
    setRecords((before) => (before === 'failed' ? 'loading' : before));
    try {
      const answer = await fetchAll(signal);
      if (!signal.aborted) setRecords(Array.isArray(answer) ? answer : []);
    } catch (error) {
      if (signal.aborted) return;
      logger.error(error);
      setRecords('failed');
    }
  }, [fetchAll, logger]);

  useEffect(() => {
    void load();
    return () => question.current?.abort();
  }, [load]);

  return { records, load };
}
