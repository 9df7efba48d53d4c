import { useEffect, useRef } from 'react';

import { deliver } from '../../../shared/requests/deliver.ts';
import { newSince } from '../../../shared/requests/surely.ts';
import { useShell } from '../../core/useShell.ts';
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
  const { line } = useShell();
  /** Of the editor: nothing is made once it has closed. */
  const life = useRef<AbortController>(null);
  const added = useRef<ReturnType<typeof newSince<One>>>(undefined);
  /** The signs of what went out and was not refused. */
  const sent = useRef(new Set<string>());
  const made = useRef<string>(undefined);

  useEffect(() => {
    life.current = new AbortController();
    added.current = list && newSince(async () => recordsIn(await list()));
    return () => life.current?.abort();
  }, [list]);

  async function findMade() {
    if (made.current || sent.current.size === 0) return made.current;
    const records = await (await added.current)?.();
    const found = records?.find((record) => sent.current.has(plain(signOf(record))));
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
    // `useDraft` looks for a known record.
    if (!list) return save().then(() => undefined);
    const earlier = (await findMade()) ?? undefined;
    const send = async () => {
      await save(earlier);
      sent.current.add(plain(sign));
      return undefined;
    };
    return deliver(send, {
      line,
      signal: life.current?.signal,
      async find() {
        sent.current.add(plain(sign));
        return earlier ? null : findMade();
      },
    });
  };
}
