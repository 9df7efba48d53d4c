import type { Point } from '../../../../protocol/cadModels.ts';

const flatSquare = (a: Point, b: Point) => (a.x - b.x) ** 2 + (a.y - b.y) ** 2;

/** Adds a picked point to a stroke's line. A point that turns out to be a detour is dropped for it. */
export function addLinePoint(line: Point[], { x, y, z }: Point, offset: Point) {
  const point = { x: x + offset.x, y: y + offset.y, z: z + offset.z };
  const [anchor, detour] = line.slice(-3);
  if (line.length > 3 && anchor && detour) {
    const shortcut = flatSquare(anchor, point);
    if (shortcut < flatSquare(anchor, detour) && shortcut < flatSquare(detour, point)) line.splice(-2, 1);
  }
  line.push(point);
}

/** The line that every member draws for a stroke's picked points. */
export function strokeLine(geometry: readonly Point[], offset: Point) {
  const line: Point[] = [];
  for (const point of geometry) addLinePoint(line, point, offset);
  return line;
}
