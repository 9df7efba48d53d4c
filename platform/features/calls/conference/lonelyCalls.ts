import { membersOf, type Conference } from './memory.ts';

/** Closes a call in which one member has stayed alone for `longest` ms without doing anything: they have forgotten it. */
export function createLonelyCalls(close: (conference: Conference) => void, longest: number) {
  const timers = new WeakMap<Conference, NodeJS.Timeout>();

  function stopTimer(conference: Conference) {
    clearTimeout(timers.get(conference));
  }

  return {
    stopTimer,
    /** Has to be called after every change of the conference. */
    restartTimer(conference: Conference) {
      stopTimer(conference);
      // To a scheduled call others may still come.
      if (conference.state.type !== 'base' || membersOf(conference).length !== 1) return;
      timers.set(conference, setTimeout(close, longest, conference).unref());
    },
  };
}
