import type { Readable } from '../../../../shared/state.ts';

/** Acts now, and after every change of the values until the signal ends. */
export function follow(values: Readable<unknown>[], signal: AbortSignal, act: () => void) {
  for (const value of values) signal.addEventListener('abort', value.watch(act));
  act();
}
