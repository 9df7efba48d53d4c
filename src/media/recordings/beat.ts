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

  // Asked for one by one, so that a busy page skips beats and has none to catch up with.
  function askForBeat(): void {
    const now = performance.now();
    due = Math.max(due + interval, now);
    worker.postMessage(due - now, []);
  }

  worker.addEventListener('message', () => (onBeat() ? askForBeat() : worker.terminate()));
  askForBeat();
}
