import { membersOf, type Conference } from './memory.ts';

/** Whoever stays alone for so long in a call, and does nothing in it, has forgotten it. */
export function createSolitude(close: (conference: Conference) => void, longest: number) {
  const timers = new WeakMap<Conference, NodeJS.Timeout>();

  function end(conference: Conference) {
    clearTimeout(timers.get(conference));
  }

  return {
    end,
    /** After every change of the call: each begins the time anew. */
    reckon(conference: Conference) {
      end(conference);
      // To a scheduled call others may still come.
      if (conference.state.type !== 'base' || membersOf(conference).length !== 1) return;
      timers.set(conference, setTimeout(close, longest, conference).unref());
    },
  };
}
