import { CAD_QUALITIES, GLB_ENDING, type CadModelDescriptor } from '../../../../../protocol/cadModels.ts';
import { loadCode } from '../../../../../shared/loadCode.ts';
import { isAnswer } from '../../../../../shared/requests/RequestError.ts';
import type { Http } from '../../../../core/server/http.ts';
import { readMeshArchive } from './meshArchive.ts';
import { ModelFailure, type ModelPart } from './modelPart.ts';

/** The server may have to pack the variant first. */
const PATIENCE = 120_000;

export interface ModelRequest {
  model: CadModelDescriptor;
  /** Set for an invited member, who reaches the model through the call. */
  share?: { callID: string; member: string };
  /** The download gives way to reading. */
  onLoading(): void;
  signal: AbortSignal;
}

export const isGltf = ({ filename }: CadModelDescriptor) => filename?.endsWith(GLB_ENDING) ?? false;

async function download({ call }: Pick<Http, 'call'>, { model, share, signal }: ModelRequest) {
  const variant = isGltf(model) ? 'hq' : CAD_QUALITIES[model.quality].variant;
  const wanted = { id: model.id, variant, isFile: true, timeout: PATIENCE, signal };
  try {
    const file = await (share
      ? call('GET /api/cadModels/sharedModelInCall/:callID/:member/:id/:variant', { ...wanted, ...share })
      : call('GET /api/cadModels/getCadModel/:id/:variant', wanted));
    return await file.arrayBuffer();
  } catch (error) {
    throw new ModelFailure(isAnswer(error) ? 'notFound' : 'download', error);
  }
}

async function read(http: Pick<Http, 'call'>, request: ModelRequest): Promise<ModelPart[]> {
  const { model, onLoading, signal } = request;
  if (!model.id || (!isGltf(model) && !Object.hasOwn(CAD_QUALITIES, model.quality))) {
    throw new ModelFailure('notFound');
  }
  if (isGltf(model)) {
    onLoading();
    const [file, { readGltfFile }] = await Promise.all([
      download(http, request),
      loadCode(() => import('./gltfFile.ts')),
    ]);
    return readGltfFile(file, signal);
  }
  const file = await download(http, request);
  onLoading();
  return readMeshArchive(file, `${model.filename}${CAD_QUALITIES[model.quality].suffix}`, signal);
}

/** Fetches the model's variant and reads its parts. Rejects with a `ModelFailure`. */
export async function loadModel(http: Pick<Http, 'call'>, request: ModelRequest): Promise<ModelPart[]> {
  const parts = await read(http, request).catch((error: unknown) => {
    throw error instanceof ModelFailure ? error : new ModelFailure('unreadable', error);
  });
  const drawable = parts.filter(({ geometry }) => geometry.getAttribute('position')?.count > 0);
  if (drawable.length === 0) throw new ModelFailure('noMeshes');
  return drawable;
}
