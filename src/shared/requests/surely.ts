import { pause } from '../pause.ts';
import { isAnswer } from './RequestError.ts';

/** In ms, before each look: the server may still be at work, and the line come back. */
const PAUSES = [0, 1000, 3000, 6000];
/** In ms, for all looks: somebody waits for them, mostly before a button that is busy. */
const PATIENCE = 15_000;

interface Search<Made> {
  /**
   * Looks for what the request may have done: that, or `true`, when it is there. `null` when no further look can tell,
   * as for a record that was deleted. Anything else, a failure too, leaves it open. The signal ends a look that takes too
   * long.
   */
  find(signal: AbortSignal): Promise<Made | false | null | undefined>;
  /**
   * Ends the looks, because nobody waits for the result any more. The request itself ends only where it has the signal,
   * too.
   */
  signal?: AbortSignal;
}

/**
 * Sends a request once, whose answer may get lost. Without one the server may have done it, or be about to: so it is
 * looked for, patiently, before the request is called failed. Rejects with the error of `send` when it isn't there, or
 * nobody can tell. Before the same is sent again, the caller must look whether it has arrived meanwhile.
 *
 *     await surely(() => http.call('PUT /api/teams/:id', { id, body }), {
 *       find: async (signal) => isSame(await http.call('GET /api/teams/:id', { id, signal }), body),
 *     });
 */
export async function surely<Answer, Made>(
  send: () => Promise<Answer>,
  { find, signal }: Search<Made>,
): Promise<Answer | Made> {
  try {
    return await send();
  } catch (error) {
    if (isAnswer(error)) throw error;
    const end = AbortSignal.any([AbortSignal.timeout(PATIENCE), ...(signal ? [signal] : [])]);
    for (const rest of PAUSES) {
      if (rest > 0) await pause(rest);
      signal?.throwIfAborted();
      const made = await find(end).catch(() => undefined);
      if (made) return made;
      if (made === null || end.aborted) break;
    }
    signal?.throwIfAborted();
    throw error;
  }
}

/** The same for a deletion, which is sent again in place of a look: what is gone already counts as deleted. */
export const deleteSurely = <Answer>(remove: () => Promise<Answer>): Promise<Answer | true> =>
  surely(remove, {
    find: () =>
      remove().then(
        () => true,
        (error) => (isAnswer(error) ? null : undefined),
      ),
  });

/**
 * Notes what a list holds now. What it has got since can be asked for later: a request without an answer may have made
 * it. That is `null` when the first list didn't come, for then nobody can tell.
 */
export async function newSince<One extends { _id: unknown }>(
  list: (signal?: AbortSignal) => Promise<readonly One[]>,
  signal?: AbortSignal,
): Promise<(signal?: AbortSignal) => Promise<One[] | null>> {
  const recordsNow = async (signal?: AbortSignal) => (await list(signal)).filter((one) => one?._id);
  const known = await recordsNow(signal).then(
    (records) => new Set(records.map(({ _id }) => _id)),
    () => null,
  );
  return async (end) => known && (await recordsNow(end)).filter(({ _id }) => !known.has(_id));
}
