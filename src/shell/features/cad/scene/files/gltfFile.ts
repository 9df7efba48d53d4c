import { LoadingManager } from 'three';
import { DRACO_GLTF_CONFIG, DRACOLoader } from 'three/addons/loaders/DRACOLoader.js';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';

import { dracoDecoderFolder } from '../../../../core/buildProfile.ts';
import { gltfParts } from './gltfParts.ts';

/** A model holds all its data: an address inside it would tell another host who is looking. */
const onlyOwnData = (address: string) => (/^(blob|data):/.test(address) ? address : 'data:,');

export async function readGltfFile(file: ArrayBuffer, signal: AbortSignal) {
  const decoder = new DRACOLoader().setDecoderPath(dracoDecoderFolder || DRACO_GLTF_CONFIG);
  const loader = new GLTFLoader(new LoadingManager().setURLModifier(onlyOwnData)).setDRACOLoader(decoder);
  const stopWorkers = () => decoder.dispose();
  signal.addEventListener('abort', stopWorkers);
  try {
    const { scene } = await loader.parseAsync(file, '');
    signal.throwIfAborted();
    return scene ? gltfParts(scene) : [];
  } finally {
    signal.removeEventListener('abort', stopWorkers);
    stopWorkers();
  }
}
