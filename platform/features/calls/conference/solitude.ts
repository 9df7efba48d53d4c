import { isDeserted, type Company } from './standing.ts';

/** Whoever stays alone for so long in a call between people who rang each other has forgotten it. */
export function createSolitude<Call extends Company>(close: (call: Call) => void, longest: number) {
  const timers = new WeakMap<Call, NodeJS.Timeout>();

  function end(call: Call) {
    clearTimeout(timers.get(call));
    timers.delete(call);
  }

  return {
    end,
    /** After every change of who is there, and who is on the way. */
    reckon(call: Call) {
      if (!isDeserted(call)) end(call);
      else if (!timers.has(call)) timers.set(call, setTimeout(close, longest, call).unref());
    },
  };
}
