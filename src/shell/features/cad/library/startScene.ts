import type { CadModelFile, CadScene } from '../../../../protocol/cadModels.ts';
import { startCadViewer } from '../../../components/embedding/openCadViewer.ts';
import type { Shell } from '../../../core/shell.ts';
import { kindOf } from '../../files/rules.ts';
import { listingOf } from './rules.ts';

type Needs = Pick<Shell, 'callControl' | 'feature' | 'http' | 'logger' | 'toast'>;

/** Opens a scene in the viewer; false when it could not. The call's video is taken only once the model is found. */
export async function startScene(
  shell: Needs,
  scene: CadScene,
  known: readonly CadModelFile[],
  signal: AbortSignal,
) {
  const { http, logger, toast } = shell;
  if (kindOf(scene) !== 'image') return false;
  let models = known;
  try {
    if (known.length === 0)
      ({ models } = listingOf(await http.call('GET /api/cadModels/models', { signal })));
  } catch (error) {
    if (signal.aborted) return false;
    logger.error('### Could not get models', new Date(), error);
    toast.show({ text: 'dialog.cadManager.error.notLoaded', type: 'error' });
    return false;
  }

  const {
    originalModel,
    quality = '0',
    deleteObjects,
    thumbnail,
    fixedBox,
    fixedScale,
    startParams,
  } = scene.metadata;
  const model = models.find(({ _id }) => _id === originalModel);
  if (!model) {
    toast.show({ text: 'dialog.cadManager.error.modelIsGone', type: 'error' });
    return false;
  }
  logger.dev('Starting scene');
  const totalMeshes = (model.metadata.status?.totalMeshes ?? 0) - (deleteObjects?.length ?? 0);
  const own = { id: scene._id, quality, totalMeshes, thumbnail, fixedBox, fixedScale };
  return startCadViewer(shell, model.metadata, own, structuredClone(startParams));
}
