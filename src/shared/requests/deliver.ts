import { untilUp, type Line } from '../line.ts';
import { pause } from '../pause.ts';
import { state } from '../state.ts';
import { isAnswer, RequestError } from './RequestError.ts';

/** In ms, before each look: the server may still be at work, and a lost line isn't noticed at once. */
const PAUSES = [0, 1000, 3000, 6000];
/** After a lost line fewer: what was under way has mostly gone with it, and waits to be sent again. */
const PAUSES_AFTER_LOSS = PAUSES.slice(0, -1);
/** In ms after a failure: by then one look tells, however often the line has gone since. */
const LONG_AGO = 10_000;
/** In ms, for all looks over one line: somebody waits for them, mostly before a button that is busy. */
const PATIENCE = 15_000;

/** The server may have done it: no answer came, and no look could tell. */
export class UnknownOutcome extends RequestError {
  constructor(cause: unknown) {
    const { status, data } = cause instanceof RequestError ? cause : { status: 0, data: undefined };
    super(status, data, `Nobody can tell whether it was done: ${String(cause)}`);
    this.cause = cause;
  }
}

/** For requests that leave whether or not the line is up, and take no notice of its losses. */
export const ANY_LINE: Pick<Line, 'isUp'> = { isUp: state(true) };

export interface Delivery<Made> {
  line: Pick<Line, 'isUp'>;
  /**
   * Looks for what the request may have done: that, or `true`, when it is there. `null` when no further look can tell,
   * as for a record that was deleted; a failure leaves it open. Its signal ends a look that takes too long. Left out
   * where a second time does no harm: then the request itself is the look.
   */
  find?(signal: AbortSignal): Promise<Made | false | null | undefined>;
  /** Ends the wait: nobody is there any more for the result. */
  signal?: AbortSignal;
}

/**
 * Sends a request whose answer may get lost. Without one the server may have done it, or be about to, so it is looked
 * for before anything else. What isn't there goes out again if the line was lost meanwhile, and has failed if it wasn't.
 * Rejects with `UnknownOutcome` when nobody can tell.
 *
 *     await deliver((signal) => http.call('PUT /api/teams/:id', { id, body, signal }), {
 *       line,
 *       signal,
 *       find: async (signal) => isSame(await http.call('GET /api/teams/:id', { id, signal }), body),
 *     });
 */
export async function deliver<Answer, Made = never>(
  send: (life: AbortSignal) => Promise<Answer>,
  { line, find, signal = new AbortController().signal }: Delivery<Made>,
): Promise<Answer | Made> {
  let changes = 0;
  let failed = 0;
  const stopWatching = line.isUp.watch(() => changes++);

  /** What is there; `false` when it isn't, `null` when nobody can tell. */
  async function search(look: NonNullable<typeof find>, sent: number): Promise<Made | false | null> {
    await untilUp(line, signal);
    const before = changes;
    const end = AbortSignal.any([signal, AbortSignal.timeout(PATIENCE)]);
    let found: false | null = null;
    for (const rest of before > sent ? PAUSES_AFTER_LOSS : PAUSES) {
      if (rest > 0) await pause(rest);
      if (end.aborted || changes > before) break;
      try {
        const made = await look(end);
        if (made || made === null) return made;
        found = false;
        if (before > sent && Date.now() - failed > LONG_AGO) break;
      } catch {
        found = null;
      }
    }
    signal.throwIfAborted();
    return changes > before ? search(look, sent) : found;
  }

  try {
    for (let tries = 0, end = Infinity; ;) {
      // Over a line that is up it leaves at once, before whatever is done next.
      if (!line.isUp.get() || signal.aborted) await untilUp(line, signal);
      const before = changes;
      try {
        return await send(signal);
      } catch (error) {
        signal.throwIfAborted();
        if (isAnswer(error)) throw error;
        failed = Date.now();
        const made = find && (await search(find, before));
        if (made) return made;
        if (made === null) throw new UnknownOutcome(error);
        if (tries === 0) end = Date.now() + PATIENCE;
        if (changes === before) {
          const rest = PAUSES[tries++];
          if (find || rest === undefined || Date.now() > end) throw error;
          if (rest > 0) await pause(rest);
        }
        // Over another line the tries begin anew.
        if (changes > before) tries = 0;
      }
    }
  } finally {
    stopWatching();
  }
}
