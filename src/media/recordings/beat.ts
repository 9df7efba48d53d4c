// oxlint-disable-next-line import/default -- the build makes it
import BeatWorker from './beatWorker.ts?worker&inline';

/**
 * Calls `onBeat` so often a second until it answers false.
 * A hidden, quiet tab gets no animation frames and one timer a second; a worker's timers go on.
 */
export function keepBeat(rate: number, onBeat: () => boolean): void {
  const worker = new BeatWorker();
  const interval = 1000 / rate;
  let due = performance.now();

  // Asked for one by one, and a slow beat is followed by as long a rest: a weak device skips beats and stays usable.
  function askForBeat(began: number): void {
    const now = performance.now();
    due = Math.max(due + interval, now + (now - began));
    worker.postMessage(due - now, []);
  }

  worker.addEventListener('message', () => {
    const began = performance.now();
    if (onBeat()) askForBeat(began);
    else worker.terminate();
  });
  askForBeat(due);
}
