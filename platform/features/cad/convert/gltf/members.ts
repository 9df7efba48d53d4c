/*
 * Walks the node tree of a glTF document depth first and turns it into nested groups and parts. A
 * part pairs a surface with a world matrix and a material, so a mesh that stands in several places
 * shares its geometry between them. One running total for the whole walk stops a model that grows
 * too large.
 */
import type { Document, Material, Node, Primitive } from '@gltf-transform/core';
import type { InstancedMesh } from '@gltf-transform/extensions';
import { Matrix4, Quaternion, Vector3, type BufferGeometry } from 'three';

import { MOST_PARTS, type Member, type Part } from '../assembly.ts';
import { ConversionError } from '../job.ts';
import { surfaceOf } from './surface.ts';

/**
 * The source's own material object, compared by identity; null where a primitive names none.
 */
export type Look = Material | null;

/** A small file can place one mesh a great many times. */
const MOST_VERTICES = 30_000_000;

/** Where a node's mesh stands: once, or once for each of its instances. */
function* placesOf(node: Node) {
  // Its joints place a skin, not its node.
  const world = node.getSkin() ? new Matrix4() : new Matrix4().fromArray(node.getWorldMatrix());
  const instances = node.getExtension<InstancedMesh>('EXT_mesh_gpu_instancing');
  const count = instances?.listAttributes()[0]?.getCount();
  // Without instance attributes the node stands once; with a count of zero it stands nowhere.
  if (count === undefined) yield world;
  for (let instance = 0; instance < (count ?? 0); instance++) {
    // `getElement` fills the array it is given, so each call passes a fresh one.
    const read = (name: string, usual: number[]) =>
      instances?.getAttribute(name)?.getElement(instance, usual) ?? usual;
    const own = new Matrix4().compose(
      new Vector3().fromArray(read('TRANSLATION', [0, 0, 0])),
      new Quaternion().fromArray(read('ROTATION', [0, 0, 0, 1])),
      new Vector3().fromArray(read('SCALE', [1, 1, 1])),
    );
    // The instance's own placement applies first, then the node's: 2 along x within a plain node
    // at 10 gives 12.
    yield own.premultiply(world);
  }
}

/** The groups of the file's scene, with one part for each primitive wherever it stands. */
export function membersOf(document: Document): Member<Look>[] {
  // Surfaces that came out undefined are kept too, hence the test with `has`.
  const surfaces = new Map<Primitive, BufferGeometry | undefined>();
  const total = { parts: 0, vertices: 0 };

  function surfaceIn(node: Node, primitive: Primitive) {
    // The pose is baked into the vertices and depends on the skin, so this one is not shared.
    if (node.getSkin()) return surfaceOf(primitive, node.getSkin());
    if (!surfaces.has(primitive)) surfaces.set(primitive, surfaceOf(primitive, null));
    return surfaces.get(primitive);
  }

  function partsIn(node: Node, name: string): Part<Look>[] {
    const primitives = node.getMesh()?.listPrimitives() ?? [];
    const parts: Part<Look>[] = [];
    for (const matrix of placesOf(node)) {
      // Animations hide a thing by shrinking it to nothing.
      if (matrix.getMaxScaleOnAxis() === 0) continue;
      for (const [place, primitive] of primitives.entries()) {
        const geometry = surfaceIn(node, primitive);
        if (!geometry) continue;
        // Shared vertices count again at each place: a mesh of one million passes the limit at its
        // 31st.
        total.vertices += geometry.getAttribute('position').count;
        if (++total.parts > MOST_PARTS || total.vertices > MOST_VERTICES)
          throw new ConversionError('tooLarge');
        const look = primitive.getMaterial();
        // The second of several primitives in `Wheel` becomes `Wheel-Steel` if its material is
        // called that, or else `Wheel-2`.
        const own = primitives.length > 1 ? `${name || 'Part'}-${look?.getName() || place + 1}` : name;
        parts.push({ name: own, geometry, matrix, look });
      }
    }
    return parts;
  }

  function memberOf(node: Node): Member<Look> {
    const name = node.getName() || node.getMesh()?.getName() || '';
    const parts = partsIn(node, name);
    const members = [...parts, ...node.listChildren().map(memberOf)];
    // A node with one part and no children becomes that part, without a group around it.
    return parts[0] && members.length === 1 ? parts[0] : { name, members };
  }

  const root = document.getRoot();
  const scene = root.getDefaultScene() ?? root.listScenes()[0];
  return (scene?.listChildren() ?? root.listNodes().filter((node) => !node.getParentNode())).map(memberOf);
}
