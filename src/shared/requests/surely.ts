import { ANY_LINE, deliver, type Delivery } from './deliver.ts';

/**
 * `deliver` for a change that doesn't go out again by itself, because it was written on what the record held before the
 * line was lost: who presses again sends what has been joined with the changes of others.
 */
export const surely = <Answer, Made>(
  send: () => Promise<Answer>,
  search: Omit<Delivery<Made>, 'line'>,
): Promise<Answer | Made> => deliver(send, { ...search, line: ANY_LINE });

/** The same for a deletion, which may be sent again at once: what is gone already counts as deleted. */
export const deleteSurely = <Answer>(remove: () => Promise<Answer>): Promise<Answer> =>
  deliver(remove, { line: ANY_LINE });

/** In ms, for the first list: what is to be sent waits for it. */
const PATIENCE = 5000;

/**
 * Notes what a list holds now. What it has got since can be asked for later: a request without an answer may have made
 * it. That is `null` when the first list didn't come, for then nobody can tell.
 */
export async function newSince<One extends { _id: unknown }>(
  list: (signal?: AbortSignal) => Promise<readonly One[]>,
): Promise<(signal?: AbortSignal) => Promise<One[] | null>> {
  const recordsNow = async (signal?: AbortSignal) => (await list(signal)).filter((one) => one?._id);
  const known = await recordsNow(AbortSignal.timeout(PATIENCE)).then(
    (records) => new Set(records.map(({ _id }) => _id)),
    () => null,
  );
  return async (end) => known && (await recordsNow(end)).filter(({ _id }) => !known.has(_id));
}
