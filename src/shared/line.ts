import { events } from './events.ts';
import { state, type Readable } from './state.ts';

/** The line to the server. */
export interface Line {
  /** Whether the server knows this client now: it can be asked, and tells of what changes. */
  isUp: Readable<boolean>;
  /**
   * Acts after each return, once the server knows this client again: what was asked or told meanwhile is lost. The first
   * line and a sign-in count, too.
   */
  onBack(act: () => void, options?: { signal?: AbortSignal }): () => void;
}

/** Resolves once the line is up; rejects when `signal` ends before. */
export async function untilUp({ isUp }: Pick<Line, 'isUp'>, signal: AbortSignal): Promise<void> {
  await new Promise<void>((resolve) => {
    const look = () => {
      if (!isUp.get() && !signal.aborted) return;
      stopLooking();
      signal.removeEventListener('abort', look);
      resolve();
    };
    const stopLooking = isUp.watch(look);
    signal.addEventListener('abort', look);
    look();
  });
  signal.throwIfAborted();
}

interface Signs {
  registered(act: () => void): void;
  disconnected(act: () => void): void;
  /** Acts if the line was there before this application. */
  inherited?(act: () => void): void;
  frame: Pick<Window, 'addEventListener'>;
}

export function createLine({ registered, disconnected, inherited, frame }: Signs): Line {
  const isUp = state(false);
  const returns = events<{ back: void }>();
  let isKnown = false;
  const rise = () => {
    isKnown = true;
    isUp.set(true);
  };
  inherited?.(rise);
  registered(() => {
    rise();
    returns.send('back');
  });
  disconnected(() => {
    isKnown = false;
    isUp.set(false);
  });
  // The connection may outlast a network that goes for a moment. Nothing is lost then, so nobody hears "back".
  frame.addEventListener('offline', () => isUp.set(false));
  frame.addEventListener('online', () => isUp.set(isKnown));
  return { isUp, onBack: (act, options) => returns.on('back', act, options) };
}
