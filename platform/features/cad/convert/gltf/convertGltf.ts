/*
 * Turns the bytes of a glTF model into one compressed GLB. The content is read into a tree of
 * groups and parts, and a single placement is taken from the parts before the first of them is
 * written. A recursive walk then adds a node for each member to a new document, splitting crowded
 * groups on the way down. The count of parts and the material factory are shared by the whole
 * walk.
 */
import { Document, type Node, type Scene } from '@gltf-transform/core';
import { draco } from '@gltf-transform/functions';
import type { BufferGeometry } from 'three';

import { CONVERTING_STATES, GLB_ENDING, PART_NAME_SEPARATOR } from '../../../../../src/protocol/cadModels.ts';
import { isGroup, partsOf, placed, placementOf, tidied, type Member } from '../assembly.ts';
import type { Converted, Report } from '../job.ts';
import { createMaterials } from './materials.ts';
import { membersOf, type Look } from './members.ts';
import { createGltfIo, readGltf } from './read.ts';
import { ATTRIBUTES } from './surface.ts';

/** The viewer merges more parts of one group than these into one, in the first one's material. */
const MOST_SIBLINGS = 100;
/** The viewer's labels end below a group of this name. */
const TOP = 'scene';

/** Parts that would lose their looks to the viewer's merge go into smaller groups. */
function keptApart(members: Member<Look>[]): Member<Look>[] {
  const parts = members.flatMap((member) => (isGroup(member) ? [] : member));
  // A group among the siblings rules out the split, and so does a count of exactly 100.
  const isMerged = parts.length > MOST_SIBLINGS && parts.length === members.length;
  if (!isMerged || parts.every(({ look }) => look === parts[0]?.look)) return members;
  // 250 parts give three groups: `1-100`, `101-200` and `201-250`. None is above the limit, so the
  // walk into them splits nothing again.
  return Array.from({ length: Math.ceil(parts.length / MOST_SIBLINGS) }, (_, group) => {
    const first = group * MOST_SIBLINGS;
    const some = parts.slice(first, first + MOST_SIBLINGS);
    return { name: `${first + 1}-${first + some.length}`, members: some };
  });
}

export function primitiveOf(geometry: BufferGeometry, document: Document) {
  // A GLB holds a single buffer, so later accessors have to join the first one.
  const buffer = document.getRoot().listBuffers()[0] ?? document.createBuffer();
  const indices = document.createAccessor('', buffer).setArray(new Uint32Array(geometry.index?.array ?? []));
  const primitive = document.createPrimitive().setIndices(indices);
  for (const [semantic, name] of Object.entries(ATTRIBUTES)) {
    if (!geometry.hasAttribute(name)) continue;
    const { array, itemSize } = geometry.getAttribute(name);
    const type = itemSize === 2 ? 'VEC2' : itemSize === 3 ? 'VEC3' : 'VEC4';
    primitive.setAttribute(
      semantic,
      document.createAccessor('', buffer).setType(type).setArray(new Float32Array(array)),
    );
  }
  return primitive;
}

/** A new file is written, of surfaces, groups and materials alone: whatever else the upload holds stays behind. */
export async function convertGltf(content: Buffer, name: string, report: Report): Promise<Converted> {
  const io = await createGltfIo();
  const members = tidied(membersOf(await readGltf(content, io)));
  const parts = partsOf(members);
  const placement = placementOf(parts);
  const totalMeshes = parts.length;
  const target = new Document();
  const materialFor = createMaterials(target);
  let currentMesh = 0;

  async function fill(parent: Scene | Node, inner: Member<Look>[]) {
    for (const member of keptApart(inner)) {
      const node = target.createNode();
      parent.addChild(node);
      if (isGroup(member)) {
        // Parts need no such care, for a number stands before their name.
        await fill(node.setName(member.name === TOP ? 'Scene' : member.name), member.members);
      } else {
        // Sent before the part is made, so it tells how many are finished: 0 at the first.
        report({ state: CONVERTING_STATES.CONVERTHQ, currentMesh, totalMeshes });
        const primitive = primitiveOf(placed(member, placement), target).setMaterial(
          await materialFor(member.look),
        );
        // Each part is awaited before the next begins, which keeps the numbers in the order of the
        // tree.
        node.setName(`${currentMesh++}${PART_NAME_SEPARATOR}${member.name}`);
        node.setMesh(target.createMesh().addPrimitive(primitive));
      }
    }
  }

  const scene = target.createScene(TOP);
  target.getRoot().setDefaultScene(scene);
  await fill(scene, members);
  // The compression itself runs in `writeBinary`, so the `io` that writes must carry the encoder.
  await target.transform(draco({ quantizePosition: 16, quantizeTexcoord: 16 }));
  return { filename: name + GLB_ENDING, totalMeshes, variants: { hq: await io.writeBinary(target) } };
}
