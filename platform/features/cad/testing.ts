import { Document, type Material, type Node } from '@gltf-transform/core';
import { strFromU8, unzipSync } from 'fflate';
import { BoxGeometry, type BufferGeometry } from 'three';

import type { CadArchiveMember } from '../../../src/protocol/cadModels.ts';
import { primitiveOf } from './convert/gltf/convertGltf.ts';
import { createGltfIo } from './convert/gltf/read.ts';

/** Where the STEP reader keeps its samples. */
export const STEP_FILES = 'node_modules/occt-import-js/test/testfiles';

export interface Workshop {
  document: Document;
  /** Puts a part into the scene: a cube of side 1, unless a shape is given. */
  add(name: string, how?: { material?: Material; shape?: BufferGeometry }): Node;
}

/** A binary glTF file as somebody might upload it. */
export async function gltfOf(draw: (workshop: Workshop) => unknown) {
  const document = new Document();
  const scene = document.createScene();
  await draw({
    document,
    add(name, { material = null, shape = new BoxGeometry() } = {}) {
      const mesh = document.createMesh().addPrimitive(primitiveOf(shape, document).setMaterial(material));
      const node = document.createNode(name).setMesh(mesh);
      scene.addChild(node);
      return node;
    },
  });
  const { MeshoptEncoder } = await import('meshoptimizer');
  await MeshoptEncoder.ready;
  const io = (await createGltfIo()).registerDependencies({ 'meshopt.encoder': MeshoptEncoder });
  return Buffer.from(await io.writeBinary(document));
}

/** The parts in a mesh archive's index, each with its geometry if the archive holds it. */
export function partsInArchive(archive: Uint8Array, indexName: string) {
  const entries = unzipSync(archive);
  const read = (name: string) => entries[`${name}.json`] && JSON.parse(strFromU8(entries[`${name}.json`]!));
  const index: Record<string, CadArchiveMember> = read(indexName);
  return Object.values(index).map((member) => {
    const geometry: object | undefined = read(member[0]);
    return { color: member[1], name: member[2], label: member[10], geometry };
  });
}
