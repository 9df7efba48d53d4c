import { pause } from '../pause.ts';
import { state, type Readable } from '../state.ts';
import { isRefusal } from './RequestError.ts';

interface Options {
  signal?: AbortSignal;
  /** What the client can do without is given up after some tries; the rest never is. */
  isDispensable?: boolean;
  /** Whether a failure is an answer too. Unless told, the server's refusals are. */
  isFinal?(error: unknown): boolean;
  /** Hears of every failure that is followed by another try. */
  onRetry?(error: unknown): void;
}

export interface Insistence {
  /** Repeats a question, with a pause, until it is answered. */
  insist<Answer>(ask: () => Promise<Answer>, options?: Options): Promise<Answer>;
  /** True while such a question has failed twice or is overdue: the frame says so. */
  isUnanswered: Readable<boolean>;
}

const PAUSE = 2000;
const OVERDUE = 5000;
const DISPENSABLE_TRIES = 3;

export function createInsistence(rest = PAUSE): Insistence {
  const isUnanswered = state(false);
  const late = new Set<unknown>();

  return {
    isUnanswered,
    async insist(ask, { signal, isDispensable, isFinal = isRefusal, onRetry } = {}) {
      const complain = () => isUnanswered.set(late.add(complain).size > 0);
      const patience = setTimeout(complain, OVERDUE);
      try {
        for (let tries = 1; ; tries++) {
          try {
            return await ask();
          } catch (error) {
            if (signal?.aborted || isFinal(error) || (isDispensable && tries >= DISPENSABLE_TRIES))
              throw error;
            onRetry?.(error);
          }
          // One failure may be chance, and what is told then moves the page under the finger.
          if (tries > 1) complain();
          await pause(rest);
          signal?.throwIfAborted();
        }
      } finally {
        clearTimeout(patience);
        late.delete(complain);
        isUnanswered.set(late.size > 0);
      }
    },
  };
}
