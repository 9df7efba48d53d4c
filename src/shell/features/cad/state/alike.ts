import type { Point } from '../../../../protocol/cadModels.ts';
import { NO_NAME, type ModelFacts, type PartFacts } from './modelFacts.ts';

const multiSelectAccuracy = 0.005;

/** Whether two boxes have the same extents, however they lie. The first pairing that begins to fit decides. */
export function isSameGeometry(a: Point, b: Point, autoScale: number) {
  const matches = (one: number, other: number) => Math.abs(one - other) <= multiSelectAccuracy * autoScale;
  const fitsFace = (first: number, second: number) =>
    matches(a.y, first) ? matches(a.x, second) : matches(a.y, second) && matches(a.x, first);

  if (matches(a.z, b.z)) return fitsFace(b.y, b.x);
  if (matches(a.z, b.y)) return fitsFace(b.z, b.x);
  return matches(a.z, b.x) && fitsFace(b.y, b.z);
}

const isSameGeometryOrName = (a: PartFacts, b: PartFacts, autoScale: number) =>
  (a.name === b.name && a.name !== NO_NAME) || isSameGeometry(a.extents, b.extents, autoScale);

/** The numbers of all parts that are like this one, in their order, the part itself among them. */
export function getAllMeshNumbersWithSameGeometryOrName({ parts, autoScale }: ModelFacts, part: number) {
  const sample = parts.get(part);
  return [...parts]
    .filter(([, other]) => sample && isSameGeometryOrName(sample, other, autoScale))
    .map(([number]) => number)
    .toSorted((a, b) => a - b);
}
