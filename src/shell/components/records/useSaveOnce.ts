import { useEffect, useRef } from 'react';

import { HttpError, isAnswer } from '../../core/server/http.ts';
import { recordsIn } from './useRecords.ts';

interface Stored {
  _id: unknown;
}

/** Servers tidy up what they store. */
const plain = (sign = '') => sign.trim().toLowerCase();

/**
 * For the editor of a new record: makes one, though the answer to its request may get lost. `list` brings all that there
 * are, and is left out for a known record; `signOf` tells the new one from others that were made meanwhile.
 */
export function useSaveOnce<One extends Stored>(
  list: (() => Promise<readonly One[]>) | undefined,
  signOf: (record: One) => string | undefined,
) {
  /** The ids of those that were there before. */
  const known = useRef<Promise<Set<unknown> | undefined>>(undefined);
  /** The signs of what went out and was not answered. */
  const unanswered = useRef<string[]>([]);
  const made = useRef<string>(undefined);

  useEffect(() => {
    known.current = list?.().then(
      (records) => new Set(recordsIn(records).map(({ _id }) => _id)),
      () => undefined,
    );
  }, [list]);

  async function findMade() {
    const before = unanswered.current.length > 0 ? await known.current : undefined;
    if (made.current || !list || !before) return made.current;
    const found = recordsIn(await list()).find(
      (record) => !before.has(record._id) && unanswered.current.includes(plain(signOf(record))),
    );
    return (made.current = found && String(found._id));
  }

  /**
   * `save` gets the id of what an earlier try has made: then it changes that. Answers with the id of a record that is there
   * though `save` failed.
   */
  return async (
    sign: string | undefined,
    save: (made?: string) => Promise<unknown>,
  ): Promise<string | undefined> => {
    const earlier = await findMade();
    try {
      await save(earlier);
      return undefined;
    } catch (error) {
      if (!(error instanceof HttpError) || isAnswer(error)) throw error;
      unanswered.current.push(plain(sign));
      const found = earlier ? undefined : await findMade().catch(() => undefined);
      if (!found) throw error;
      return found;
    }
  };
}
