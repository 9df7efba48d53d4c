import type { Point } from '../../../../protocol/cadModels.ts';
import type { Explosion } from './viewerState.ts';

/** With each step of the slider a part moves by this share of its distance from the focus. */
const SPREAD = 0.2;
export const PART_SCALE = 0.01;
/** The slider always reaches this far beyond the level of the last selection. */
const REACH = 10;

const plus = (sum: Point, factor: number, { x, y, z }: Point) => ({
  x: sum.x + factor * x,
  y: sum.y + factor * y,
  z: sum.z + factor * z,
});

export const withFocus = (explosion: Explosion, part: number): Explosion => ({
  ...explosion,
  focuses: [
    ...explosion.focuses.filter(({ level }) => level < explosion.value),
    { level: explosion.value, part },
  ],
});

export function withFreshMarks(explosion: Explosion): Explosion {
  const { value } = explosion;
  const max = Math.trunc(value) + REACH;
  const passed = explosion.ticks.slice(0, -1).filter((tick) => tick <= value);
  return { ...explosion, max, ticks: [...new Set([0, ...passed, value, max])] };
}

/**
 * Gives the position in the model's group for a part with a given centre. The centres of parts are those of their
 * bounding spheres, in the coordinates of their geometries; the model's is the one found when it was centred.
 */
export function explodedPlaces(
  { value, focuses }: Explosion,
  modelCentre: Point,
  centreOf: (part: number) => Point | undefined,
) {
  const start = focuses.reduce(
    (sum, { level, part }, index) => {
      const span = Math.min(value, focuses[index + 1]?.level ?? value) - level;
      const centre = part === null ? undefined : centreOf(part);
      if (!centre) return plus(sum, -SPREAD * span, modelCentre);
      return span > 0 ? plus(sum, -SPREAD * PART_SCALE * span, centre) : sum;
    },
    plus({ x: 0, y: 0, z: 0 }, -1, modelCentre),
  );
  return (centre: Point): Point => plus(start, value * SPREAD * PART_SCALE, centre);
}
