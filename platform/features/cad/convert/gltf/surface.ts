/*
 * Rebuilds a glTF primitive as an indexed list of plain triangles. The triangles are read in their
 * drawing mode, and the vertices they use are renumbered in order of first use. Each attribute is
 * then copied in that same order, joints and weights included, so one index fits them all. A skin
 * is applied last, to the copied positions and normals.
 */
import { Primitive, type Accessor, type Skin } from '@gltf-transform/core';
import { BufferAttribute, BufferGeometry, Matrix3, Matrix4, Vector3 } from 'three';

import { ConversionError } from '../job.ts';

/** What a surface keeps, by its names in a glTF file and in a geometry. */
export const ATTRIBUTES = {
  POSITION: 'position',
  NORMAL: 'normal',
  COLOR_0: 'color',
  TEXCOORD_0: 'uv',
  TEXCOORD_1: 'uv1',
};

const { TRIANGLES, TRIANGLE_STRIP, TRIANGLE_FAN } = Primitive.Mode;

/** The vertices of each triangle. Points and lines have none. */
function* trianglesOf(primitive: Primitive, vertices: number) {
  const indices = primitive.getIndices()?.getArray();
  // Without indices the vertices are taken in the order they are stored.
  const at = (place: number) => indices?.[place] ?? place;
  const mode = primitive.getMode();
  // `last` is the place of a triangle's third corner, so an incomplete rest is dropped: seven
  // indices in `TRIANGLES` mode give two triangles.
  for (let last = 2; last < (indices?.length ?? vertices); last += mode === TRIANGLES ? 3 : 1) {
    const [a, b, c] = [at(last - 2), at(last - 1), at(last)];
    // Every second triangle of a strip swaps two corners to face the same way as its neighbours:
    // places 0 to 3 give 0, 1, 2 and then 2, 1, 3. A fan gives 0, 1, 2 and 0, 2, 3.
    if (mode === TRIANGLES) yield [a, b, c] as const;
    else if (mode === TRIANGLE_STRIP) yield last % 2 ? ([b, a, c] as const) : ([a, b, c] as const);
    else if (mode === TRIANGLE_FAN) yield [at(0), b, c] as const;
  }
}

/** Plain numbers, also of quantised ones. */
function attributeOf(accessor: Accessor, vertices: number[]) {
  const size = accessor.getElementSize();
  const values = new Float32Array(vertices.length * size);
  // One array serves all vertices, since its numbers are copied out at once.
  const element: number[] = [];
  for (const [place, vertex] of vertices.entries())
    values.set(accessor.getElement(vertex, element), place * size);
  return new BufferAttribute(values, size);
}

/** Puts a skinned surface where its joints hold it at rest: without them its limbs may lie anywhere. */
function pose(geometry: BufferGeometry, joints: BufferAttribute, weights: BufferAttribute, skin: Skin) {
  const bound = skin.getInverseBindMatrices();
  const matrices = skin.listJoints().map((joint, place) => {
    const world = new Matrix4().fromArray(joint.getWorldMatrix());
    // The inverse bind matrix takes a vertex into the joint's space, and the joint's world matrix
    // takes it from there to its place. The result is in world space, so the part must not be
    // given its node's matrix as well.
    return bound ? world.multiply(new Matrix4().fromArray(bound.getElement<number[]>(place, []))) : world;
  });
  const position = geometry.getAttribute('position');
  const { normal } = geometry.attributes;
  const [blend, turn, point] = [new Matrix4(), new Matrix3(), new Vector3()];
  for (let vertex = 0; vertex < position.count; vertex++) {
    blend.elements.fill(0);
    for (let slot = 0; slot < joints.itemSize; slot++) {
      const weight = weights.getComponent(vertex, slot);
      // A joint number outside the skin's list adds nothing to the blend.
      const { elements = [] } = matrices[joints.getComponent(vertex, slot)] ?? {};
      for (const [place, value] of elements.entries()) blend.elements[place]! += value * weight;
    }
    // This element adds up the weights. At zero the vertex stays where it is; at 0.5 it still
    // lands right, because `applyMatrix4` divides by that sum.
    if (blend.elements[15] === 0) continue;
    position.setXYZ(vertex, ...point.fromBufferAttribute(position, vertex).applyMatrix4(blend).toArray());
    normal?.setXYZ(
      vertex,
      ...point.fromBufferAttribute(normal, vertex).applyNormalMatrix(turn.getNormalMatrix(blend)).toArray(),
    );
  }
}

/** The primitive's triangles with only the vertices that they use, or nothing when it has no surface. */
export function surfaceOf(primitive: Primitive, skin: Skin | null): BufferGeometry | undefined {
  const position = primitive.getAttribute('POSITION');
  const points = position?.getArray();
  if (!position || !points) return undefined;
  const count = position.getCount();
  // Compares positions, not indices, so two vertices stored at the same point count as one. Only
  // equality matters, which lets quantised numbers be compared as they are.
  const isApart = (a: number, b: number) =>
    [0, 1, 2].some((axis) => points[a * 3 + axis] !== points[b * 3 + axis]);

  const used: number[] = [];
  const places = new Map<number, number>();
  const corners: number[] = [];
  for (const [a, b, c] of trianglesOf(primitive, count)) {
    // Has to come before `isApart`, which would read past the end of the positions.
    if (Math.max(a, b, c) >= count) throw new ConversionError('unreadable');
    // Triangles without an area go: the compression fails on a part that has no others.
    if (!isApart(a, b) || !isApart(b, c) || !isApart(c, a)) continue;
    for (const vertex of [a, b, c]) {
      // `push` returns the new length, so one less is the vertex's new number. Triangles 7, 9, 4
      // and 4, 9, 8 become 0, 1, 2 and 2, 1, 3.
      if (!places.has(vertex)) places.set(vertex, used.push(vertex) - 1);
      corners.push(places.get(vertex)!);
    }
  }
  if (corners.length === 0) return undefined;

  const geometry = new BufferGeometry().setIndex(new BufferAttribute(new Uint32Array(corners), 1));
  for (const [semantic, name] of Object.entries(ATTRIBUTES)) {
    const accessor = primitive.getAttribute(semantic);
    const attribute = accessor && attributeOf(accessor, used);
    // One number that is not finite drops the whole attribute. The surface can do without the
    // others, but not without positions.
    if (attribute?.array.every(Number.isFinite)) geometry.setAttribute(name, attribute);
  }
  if (!geometry.hasAttribute('position')) throw new ConversionError('unreadable');
  const [joints, weights] = [primitive.getAttribute('JOINTS_0'), primitive.getAttribute('WEIGHTS_0')];
  if (skin && joints && weights) pose(geometry, attributeOf(joints, used), attributeOf(weights, used), skin);
  return geometry;
}
