/** In ms, on a slow line. */
const ROUND_TRIP = 1500;

/**
 * Changes that two members make within one round trip reach each viewer in another order, and the viewers part ways.
 * Takes every change as the owner learns of it, and calls `onCrossed` once such a flurry is over.
 */
export function watchChangesAtOnce(ownUserId: string, onCrossed: () => void, signal: AbortSignal) {
  let flurry: { author: string; hasCrossed: boolean; end: ReturnType<typeof setTimeout> } | undefined;

  function settle() {
    const hasCrossed = flurry?.hasCrossed;
    flurry = undefined;
    if (hasCrossed && !signal.aborted) onCrossed();
  }

  return (author: string) => {
    clearTimeout(flurry?.end);
    // The owner has heard of all that came before an own change.
    const crosses = flurry !== undefined && author !== flurry.author && author !== ownUserId;
    flurry = {
      author,
      hasCrossed: crosses || flurry?.hasCrossed === true,
      end: setTimeout(settle, ROUND_TRIP),
    };
  };
}
