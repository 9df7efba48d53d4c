/** Something that a toast should leave in sight, measured from the toast's edge of the window. */
export interface Obstacle {
  from: number;
  to: number;
  /** What it costs to cover its whole height. */
  weight: number;
}

const GAP = 8;
/** The part that a farther place may still hide of what the nearer one does. For less, a toast keeps its usual place. */
const WORTH = 0.75;

/**
 * The toast's distance from its edge: the nearest at which it covers nothing.
 * On a crowded screen it takes the place that hides the least, such as the rim of a large tile.
 */
export function freePlace(obstacles: Obstacle[], height: number, least: number, most: number): number {
  const hiddenAt = (distance: number) =>
    obstacles.reduce((sum, { from, to, weight }) => {
      const overlap = Math.min(to, distance + height) - Math.max(from, distance);
      return sum + (weight * Math.max(overlap, 0)) / (to - from);
    }, 0);

  // A notice has air around it where there is room, and otherwise stands close to other things.
  const beside = (gap: number) =>
    obstacles
      .flatMap(({ from, to }) => [to + gap, from - gap - height])
      .filter((distance) => distance > least && distance <= most)
      .toSorted((a, b) => a - b);

  return [...beside(GAP), ...beside(0)].reduce(
    (best, distance) => (hiddenAt(distance) < hiddenAt(best) * WORTH ? distance : best),
    least,
  );
}
