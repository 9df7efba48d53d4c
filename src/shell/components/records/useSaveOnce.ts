import { useEffect, useRef } from 'react';

import { newSince, surely } from '../../../shared/requests/surely.ts';
import { recordsIn } from './useRecords.ts';

interface Stored {
  _id: unknown;
}

/** Servers may trim a text, or change its case. */
const plain = (sign = '') => sign.trim().toLowerCase();

/**
 * Creates one record for an editor, though the answer to its request may get lost. `list` brings all that there are,
 * and is left out for a known record; `signOf` tells the new one from others that were made meanwhile.
 */
export function useSaveOnce<One extends Stored>(
  list: (() => Promise<readonly One[]>) | undefined,
  signOf: (record: One) => string | undefined,
) {
  const added = useRef<ReturnType<typeof newSince<One>>>(undefined);
  /** The signs of what went out and was not answered. */
  const unanswered = useRef(new Set<string>());
  const made = useRef<string>(undefined);

  useEffect(() => {
    added.current = list && newSince(async () => recordsIn(await list()));
  }, [list]);

  async function findMade() {
    if (made.current || unanswered.current.size === 0) return made.current;
    const records = await (await added.current)?.();
    const found = records?.find((record) => unanswered.current.has(plain(signOf(record))));
    made.current = found && String(found._id);
    return records ? made.current : null;
  }

  /**
   * `save` gets the id of what an earlier try has made: then it changes that. Returns the id of a record that is there
   * though `save` failed.
   */
  return async (
    sign: string | undefined,
    save: (made?: string) => Promise<unknown>,
  ): Promise<string | undefined> => {
    const earlier = (await findMade()) ?? undefined;
    return surely(() => save(earlier).then(() => undefined), {
      async find() {
        unanswered.current.add(plain(sign));
        return earlier ? null : findMade();
      },
    });
  };
}
