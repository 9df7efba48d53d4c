import { NodeIO, type GLTF } from '@gltf-transform/core';
import { ALL_EXTENSIONS } from '@gltf-transform/extensions';
import { createDecoderModule, createEncoderModule } from 'draco3dgltf';
import { MeshoptDecoder } from 'meshoptimizer';

import { ConversionError } from '../job.ts';

/** A binary file begins with its own head and that of its description. */
const HEADS = 20;

export async function createGltfIo() {
  const [decoder, encoder] = await Promise.all([
    createDecoderModule(),
    createEncoderModule(),
    MeshoptDecoder.ready,
  ]);
  return new NodeIO().registerExtensions(ALL_EXTENSIONS).registerDependencies({
    'draco3d.decoder': decoder,
    'draco3d.encoder': encoder,
    'meshopt.decoder': MeshoptDecoder,
  });
}

/** The library knows this compression by its former name only; its decoder reads both. */
function renameMeshopt({ extensionsUsed = [], buffers = [], bufferViews = [] }: GLTF.IGLTF) {
  const [now, former] = ['KHR_meshopt_compression', 'EXT_meshopt_compression'];
  if (!extensionsUsed.includes(now)) return;
  extensionsUsed.push(former);
  for (const { extensions } of [...buffers, ...bufferViews])
    if (extensions?.[now]) extensions[former] = extensions[now];
}

/** Reads from the bytes alone: given a path, the library would follow the model's addresses to this machine's files. */
export async function readGltf(content: Buffer, io: NodeIO) {
  const isBinary = content.toString('latin1', 0, 4) === 'glTF';
  // If the file was cut short, the library would read whatever lies behind it in memory.
  if (isBinary && content.length < content.readUInt32LE(8)) throw new ConversionError('unreadable');
  const description = isBinary ? content.subarray(HEADS, HEADS + content.readUInt32LE(12)) : content;
  const json: GLTF.IGLTF = JSON.parse(new TextDecoder().decode(description));
  const addresses = [...(json.buffers ?? []), ...(json.images ?? [])].flatMap(({ uri }) => uri ?? []);
  if (addresses.some((uri) => !uri.startsWith('data:'))) throw new ConversionError('otherFiles');

  const whole = isBinary ? await io.binaryToJSON(content) : { json, resources: {} };
  renameMeshopt(whole.json);
  for (const texture of whole.json.textures ?? []) {
    // Beside a picture for graphics cards may lie a plain one, which the library would pass over.
    if (texture.source !== undefined) delete texture.extensions;
  }
  // An extension that nobody here knows, or an odd animation, is no reason to refuse the surfaces.
  return io.readJSON({ ...whole, json: { ...whole.json, extensionsRequired: [], animations: [] } });
}
