/*
 * Builds the basic solids, paints and placed parts from which the demo's machines are put
 * together. A caller gets its shapes from shapesOf for one roundness, then gives each to part with
 * a paint, a place and a direction. Since the solids are centred on the origin, bolts apart, a
 * place means a part's middle and half its depth lies on either side.
 */
import {
  BoxGeometry,
  CylinderGeometry,
  ExtrudeGeometry,
  Matrix4,
  Path,
  Shape,
  SphereGeometry,
  Vector2,
  type BufferGeometry,
} from 'three';
import { mergeGeometries, mergeVertices } from 'three/addons/utils/BufferGeometryUtils.js';

import type { Paint } from '../convert/archives.ts';
import type { Part } from '../convert/assembly.ts';

export type Point = [x: number, y: number, z: number];

const TURN = 2 * Math.PI;

/**
 * Vertices merge only if all their attributes agree, so the texture coordinates must go first.
 * Normals stay and still keep the vertices at sharp edges apart.
 */
function bare(geometry: BufferGeometry) {
  return mergeVertices(geometry.deleteAttribute('uv'));
}

/** Evenly round a circle. */
export const around = (count: number, radius: number) =>
  Array.from({ length: count }, (_, place) =>
    new Vector2(radius, 0).rotateAround(new Vector2(), (TURN * place) / count),
  );

/** The shapes that the demo's machines are made of, round in so many steps. Their axis is z, their middle the origin. */
export function shapesOf(steps: number) {
  const hole = (radius: number, middle = new Vector2()) =>
    new Path(around(steps, radius).map((point) => point.add(middle)));

  // An extrusion grows from z = 0 to its depth, so it is moved back by half to centre it.
  function plate(outline: Vector2[], holes: Path[], depth: number) {
    const shape = Object.assign(new Shape(outline), { holes });
    return bare(new ExtrudeGeometry(shape, { depth, bevelEnabled: false }).translate(0, 0, -depth / 2));
  }

  // A cylinder of three stands along y; the quarter turn lays it along z. With 6 sides it makes a
  // bolt's head.
  const rod = (radius: number, length: number, sides = steps) =>
    bare(new CylinderGeometry(radius, radius, length, sides).rotateX(TURN / 4));

  return {
    rod,
    block: (...size: Point) => bare(new BoxGeometry(...size)),
    // Fewer steps than a rod, but never too few for a ball: 32 steps give 13 round and 9 from pole
    // to pole, 8 steps give 5 and 4.
    ball: (radius: number) =>
      bare(new SphereGeometry(radius, Math.ceil(steps / 3) + 2, Math.ceil(steps / 5) + 2)),
    ring: (outer: number, inner: number, depth: number) => plate(around(steps, outer), [hole(inner)], depth),
    // The outer radius is measured to the corners: size 16 gives corners at 14.4, a hole of radius
    // 8 and a depth of 12.8.
    nut: (size: number) => plate(around(6, size * 0.9), [hole(size / 2)], size * 0.8),
    /** Its head lies on the origin, its shank below. */
    bolt: (size: number, length: number) =>
      mergeGeometries([
        rod(size * 0.9, size * 0.7, 6).translate(0, 0, size * 0.35),
        rod(size / 2, length).translate(0, 0, -length / 2),
      ]),
    // The bores lie at half the wall's height, with x measured from its middle.
    wall(width: number, height: number, depth: number, bores: { x: number; radius: number }[]) {
      const corners = [new Vector2(-1, -1), new Vector2(1, -1), new Vector2(1, 1), new Vector2(-1, 1)];
      const outline = corners.map((corner) => corner.multiply(new Vector2(width / 2, height / 2)));
      return plate(
        outline,
        bores.map(({ x, radius }) => hole(radius, new Vector2(x, 0))),
        depth,
      );
    },
    // Each tooth takes four points of the outline, two outside the radius and two inside. With 16
    // teeth and radius 40 a tooth is 5, so the points lie at 45 and 35. Gears mesh when this size
    // is equal, as with 40 teeth and radius 100.
    gear(teeth: number, radius: number, bore: number, depth: number) {
      const tooth = (2 * radius) / teeth;
      const outline = around(teeth * 4, 1).map((point, place) =>
        point.multiplyScalar(radius + (place % 4 < 2 ? tooth : -tooth)),
      );
      // Only a gear much wider than its bore has room for windows: radius 100 on a bore of 20 gets
      // six, radius 54 on the same bore none.
      const windows =
        radius > 3 * bore ? around(6, radius * 0.58).map((middle) => hole(radius * 0.18, middle)) : [];
      return plate(outline, [hole(bore), ...windows], depth);
    },
  };
}

/** Turns a shape's axis from z to another direction. */
export const FACING = {
  front: new Matrix4(),
  back: new Matrix4().makeRotationY(TURN / 2),
  up: new Matrix4().makeRotationX(-TURN / 4),
  right: new Matrix4().makeRotationY(TURN / 4),
};

/**
 * The facing is cloned because setPosition changes a matrix in place, and the FACING ones are
 * shared. The place is not turned along with the shape, so it is given in the model's own axes.
 */
export const part = (
  name: string,
  geometry: BufferGeometry,
  look: Paint,
  at: Point,
  facing = FACING.front,
): Part<Paint> => ({
  name,
  geometry,
  look,
  matrix: facing.clone().setPosition(...at),
});

/**
 * Colours are sRGB shares from 0 to 1. The check by satisfies keeps the names known, so a misspelt
 * paint fails to compile.
 */
export const PAINTS = {
  blue: { color: [0.16, 0.36, 0.62] },
  lightBlue: { color: [0.3, 0.52, 0.76] },
  green: { color: [0.16, 0.5, 0.36] },
  steel: { color: [0.72, 0.74, 0.77] },
  darkSteel: { color: [0.33, 0.35, 0.38] },
  brass: { color: [0.82, 0.64, 0.24] },
  copper: { color: [0.78, 0.42, 0.22] },
  red: { color: [0.76, 0.16, 0.14] },
  rubber: { color: [0.1, 0.1, 0.1] },
  glass: { color: [0.7, 0.85, 0.9], opacity: 0.3 },
} satisfies Record<string, Paint>;
