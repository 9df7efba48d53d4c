import { codeInTime } from './loadCode.ts';
import { pause } from './pause.ts';

/** In ms. A screen that has just opened needs the line. */
const CALM = 5000;
/** After each piece the line rests for so many times as long as the piece took, so that the call has most of it. */
const REST = 9;
/** A line that needs so long for a piece is narrow. */
const SLOW = 2000;

let isUnderWay = false;

/** Nobody misses yet what fails to load meanwhile: it is fetched again, and a failure told, when somebody opens it. */
export const isFetchingAhead = (): boolean => isUnderWay;

/**
 * Fetches code that somebody may open later, when an update of the server could have taken it away. The most wanted
 * stands first: a narrow line gets no further than the first pieces. The returned function ends it.
 */
export function fetchAhead(pieces: (() => Promise<unknown>)[]): () => void {
  let isOver = false;

  async function fetchAll() {
    await pause(CALM);
    for (const load of pieces) {
      if (isOver) return;
      const start = performance.now();
      isUnderWay = true;
      await codeInTime(load()).catch(() => {});
      isUnderWay = false;
      const time = performance.now() - start;
      if (time > SLOW) return;
      await pause(time * REST);
    }
  }
  void fetchAll();
  return () => {
    isOver = true;
  };
}
