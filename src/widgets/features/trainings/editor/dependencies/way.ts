import type { Point } from './layout.ts';

/** In px, from the middle of a course to the middle of its arrow. */
const ARROW_DISTANCE = 23;

/** How far a line goes upright before it bends, as a share: it must not pass behind other courses. */
const UPRIGHT = 0.65;

/** A smooth line through points of which each lies in a layer of its own. */
export const wayThrough = (points: Point[]): string =>
  points
    .map((to, index) => {
      const from = points[index - 1];
      if (!from) return `M${to.x},${to.y}`;
      const upright = (to.y - from.y) * UPRIGHT;
      return `C${from.x},${from.y + upright} ${to.x},${to.y - upright} ${to.x},${to.y}`;
    })
    .join('');

/** Places an arrow on the end of such a line, pointing at the course there. */
export function arrowPlace(points: Point[]): string {
  const [from, to] = [points.at(-2)!, points.at(-1)!];
  const pointAt = (part: number): Point => {
    const rest = 1 - part;
    const across = part * part * (3 - 2 * part);
    const down = 3 * part * rest * (rest * UPRIGHT + part * (1 - UPRIGHT)) + part ** 3;
    return { x: from.x + (to.x - from.x) * across, y: from.y + (to.y - from.y) * down };
  };
  const distanceOf = ({ x, y }: Point) => Math.hypot(to.x - x, to.y - y);

  let [before, after] = [0, 1];
  while (after - before > 0.001) {
    const middle = (before + after) / 2;
    if (distanceOf(pointAt(middle)) > ARROW_DISTANCE) before = middle;
    else after = middle;
  }
  const { x, y } = pointAt(after);
  const angle = (Math.atan2(to.y - y, to.x - x) * 180) / Math.PI;
  return `translate(${x}, ${y}) rotate(${angle + 90})`;
}
