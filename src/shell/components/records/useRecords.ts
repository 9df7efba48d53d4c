import { useCallback, useEffect, useRef, useState } from 'react';

import type { FromServer } from '../../../protocol/contract.ts';
import { isAnswer } from '../../../shared/requests/RequestError.ts';
import { useShell } from '../../core/useShell.ts';
import { isForbidden } from './faults.ts';

export interface Records<Item> {
  records: Item[] | 'loading' | 'failed';
  /** It failed because this person may not have them. */
  isRefused: boolean;
  /** What is there stays until the answer has come. */
  load(): Promise<void>;
  /** Loads the records again after a failure. */
  retry(): void;
}

/**
 * An answer without anything is an empty list. What is none, such as a proxy's page, is a failure; one odd entry takes
 * no list down.
 */
export function recordsIn<Item extends object>(answer: readonly Item[] | null | undefined): Item[] {
  if (Array.isArray(answer)) return answer.filter((item) => typeof item === 'object' && item !== null);
  if (answer) throw new Error('The answer is no list.');
  return [];
}

/**
 * A list from the server. It loads at once, and again with `load` or when the server sends `news` of it; the latest
 * question wins. `fetchAll` must not change from one drawing to the next.
 */
export function useRecords<Item extends object>(
  fetchAll: (signal: AbortSignal) => Promise<Item[]>,
  news?: keyof FromServer,
): Records<Item> {
  const { line, logger, socket } = useShell();
  const [records, setRecords] = useState<Records<Item>['records']>('loading');
  const [isRefused, setRefused] = useState(false);
  const question = useRef<AbortController>(null);

  const load = useCallback(
    async function ask(): Promise<void> {
      question.current?.abort();
      const { signal } = (question.current = new AbortController());
      try {
        const answer = recordsIn(await fetchAll(signal));
        if (!signal.aborted) setRecords(answer);
      } catch (error) {
        if (signal.aborted) return;
        logger.error(error);
        setRefused(isForbidden(error));
        if (isAnswer(error)) return setRecords('failed');
        // What is there stays, and is asked for again once somebody can answer.
        setRecords((before) => (Array.isArray(before) ? before : 'failed'));
        // A list that follows the news is asked for after every lost line.
        if (!news) line.onBack(ask, { signal });
      }
    },
    [fetchAll, line, logger, news],
  );

  useEffect(() => {
    void load();
    return () => question.current?.abort();
  }, [load]);

  useEffect(() => {
    if (!news) return undefined;
    const life = new AbortController();
    socket.on(news, load, life);
    line.onBack(load, life);
    return () => life.abort();
  }, [line, load, news, socket]);

  const retry = () => {
    setRecords('loading');
    void load();
  };
  return { records, isRefused, load, retry };
}
