import {
  Box3,
  Euler,
  Group,
  Matrix4,
  Mesh,
  Quaternion,
  Sphere,
  SRGBColorSpace,
  Vector3,
  type BufferGeometry,
  type Intersection,
  type Raycaster,
  type Vector3Like,
} from 'three';

import type { CadPlacement } from '../../../../protocol/cadModels.ts';
import { PART_SCALE } from '../state/explosion.ts';
import type { Rgb } from './cadViewerConfig.ts';
import type { ModelPart, PartMaterial } from './files/modelPart.ts';
import { plain, vector } from './points.ts';

const TARGET_SIZE = 20;
const OPACITY_FLOOR = 0.5;

export interface Part extends Pick<ModelPart, 'meshNumber' | 'name' | 'label'> {
  mesh: Mesh<BufferGeometry, PartMaterial>;
  /** The box around the part's geometry, in its own frame. */
  bBox: Box3;
  /** The middle of the sphere around its geometry, in its own frame. */
  originalPosition: Vector3;
  originalColor: Rgb;
  loaded: { opacity: number; transparent: boolean };
  maxOpacity: number;
}

export interface Hit {
  part: Part;
  point: Vector3;
  /** The distance from the camera. */
  distance: number;
}

/** Black would show no shape, and white no highlight. */
function visibleColor({ color }: PartMaterial): Rgb {
  const { r, g, b } = color.getRGB({ r: 0, g: 0, b: 0 }, SRGBColorSpace);
  return r + g + b === 0 ? [0.2, 0.2, 0.2] : [Math.min(r, 0.9), Math.min(g, 0.9), Math.min(b, 0.9)];
}

function preparePart({ geometry, material, ...names }: ModelPart): Part {
  geometry.computeBoundingBox();
  geometry.computeBoundingSphere();
  const mesh = new Mesh(geometry, material);
  mesh.scale.setScalar(PART_SCALE);
  return {
    ...names,
    mesh,
    bBox: geometry.boundingBox ?? new Box3(),
    originalPosition: (geometry.boundingSphere ?? new Sphere()).center,
    originalColor: visibleColor(material),
    loaded: { opacity: material.opacity, transparent: material.transparent },
    maxOpacity: Math.max(material.opacity, OPACITY_FLOOR),
  };
}

export const worldBoxOf = ({ bBox, mesh }: Part) => bBox.clone().applyMatrix4(mesh.matrixWorld);

export const boxAround = (parts: readonly Part[]) =>
  parts.reduce((box, part) => box.union(worldBoxOf(part)), new Box3());

/** The model's angles after so many quarter turns about each axis. */
export const anglesOf = (turns: Vector3Like) => vector(turns).multiplyScalar(-Math.PI / 2);

export const rotationOf = (turns: Vector3Like) =>
  new Quaternion().setFromEuler(new Euler().setFromVector3(anglesOf(turns)));

/** A placement from another member or a saved scene counts only when something can be drawn with it. */
function readPlacement({ fixedScale = 0, fixedBox }: CadPlacement) {
  const corners = [fixedBox?.min, fixedBox?.max].flatMap((corner) => [corner?.x, corner?.y, corner?.z]);
  return {
    scale: Number.isFinite(fixedScale) && fixedScale > 0 ? fixedScale : undefined,
    box:
      fixedBox && corners.every(Number.isFinite)
        ? new Box3(vector(fixedBox.min), vector(fixedBox.max))
        : undefined,
  };
}

/**
 * The parts of a model, scaled and placed. Cameras and strokes travel as world coordinates, so every member's
 * viewer must place it exactly so: with its middle at minus the middle that it has in the file.
 */
export function createAssembly(modelParts: ModelPart[], given: CadPlacement) {
  const parts = modelParts.map(preparePart);
  const group = new Group();
  for (const { mesh } of parts) group.add(mesh);
  group.updateMatrixWorld(true);

  const known = readPlacement(given);
  const fixedBox = known.box ?? boxAround(parts);
  const fixedScale = known.scale ?? TARGET_SIZE / (Math.max(...fixedBox.getSize(new Vector3())) || 1);
  const offset = fixedBox.getCenter(new Vector3()).negate();
  group.scale.setScalar(fixedScale);
  group.position.copy(offset);
  for (const { mesh } of parts) mesh.position.copy(offset);
  group.updateMatrixWorld(true);

  /** The nearest spot under a ray, on a part that can be seen. */
  function pick(raycaster: Raycaster): Hit | undefined {
    const { ray } = raycaster;
    const candidates = parts.flatMap((part) => {
      if (!part.mesh.visible || !part.mesh.material.visible) return [];
      const box = worldBoxOf(part);
      return ray.intersectsBox(box) ? { part, distance: box.distanceToPoint(ray.origin) } : [];
    });
    let nearest: (Intersection & Hit) | undefined;
    for (const { part, distance } of candidates.toSorted((a, b) => a.distance - b.distance)) {
      if (nearest && nearest.distance < distance) break;
      const [hit] = raycaster.intersectObject(part.mesh, false);
      if (hit && hit.distance < (nearest?.distance ?? Infinity)) nearest = { ...hit, part };
    }
    return nearest;
  }

  return {
    group,
    parts,
    partTable: new Map(parts.map((part) => [part.meshNumber, part])),
    placement: { fixedScale, fixedBox: { min: plain(fixedBox.min), max: plain(fixedBox.max) } },
    offset,
    /** Scene units for one unit of a part's own frame. */
    unit: fixedScale * PART_SCALE,
    /** The middle of the model as it was loaded. */
    middle: boxAround(parts).getCenter(new Vector3()),
    /**
     * The matrix from a part's frame to the world, with the model turned so and the part at this place, or assembled.
     */
    frameAt: (turns: Vector3Like, place: Vector3Like = offset) =>
      new Matrix4()
        .compose(offset, rotationOf(turns), group.scale)
        .multiply(new Matrix4().makeScale(PART_SCALE, PART_SCALE, PART_SCALE).setPosition(vector(place))),
    pick,
  };
}

export type Assembly = ReturnType<typeof createAssembly>;
