/** Pairs of width and count: a window below this width, in px, has room for so many buttons. */
const CAPACITIES = [
  [300, 2],
  [333, 3],
  [400, 4],
  [500, 5],
] as const;
const MOST = 8;

export const calculateMaxButtonsToDisplay = (width: number, isSmartGlasses: boolean): number =>
  (isSmartGlasses ? undefined : CAPACITIES.find(([below]) => width < below)?.[1]) ?? MOST;

/**
 * Divides the entries between the bar and its menu. A menu for a single entry would take the place that the entry
 * itself needs.
 */
export function layOut<Entry>(entries: Entry[], capacity: number): { buttons: Entry[]; overflow: Entry[] } {
  const shown = entries.length > capacity + 1 ? capacity : entries.length;
  return { buttons: entries.slice(0, shown), overflow: entries.slice(shown) };
}
