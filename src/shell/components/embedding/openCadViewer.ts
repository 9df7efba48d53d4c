import type {
  CadModelMetadata,
  CadQuality,
  CadStartParams,
  CadVariant,
} from '../../../protocol/cadModels.ts';
import type { ToShell } from '../../../protocol/contract.ts';
import type { Shell } from '../../core/shell.ts';

type Needs = Pick<Shell, 'callControl' | 'feature'>;

/** Shows a model in the 3D viewer, in a call to everybody. Of a scene, `own` replaces what differs from its model. */
export function startCadViewer(
  { callControl, feature }: Needs,
  { thumbnail, status, converted }: CadModelMetadata,
  own: { id: string; quality: CadQuality },
  startParams: CadStartParams = { name: [], aMsgs: [] },
): boolean {
  if (!feature.getFeature('CAD_VIEWER').isAccessable()) return false;
  const { time, filename, totalMeshes } = status ?? {};
  const has = (variant: CadVariant) => (converted?.[variant] ?? null) !== null;
  const model = {
    thumbnail,
    time,
    filename,
    totalMeshes,
    lq: has('lq'),
    mix: has('mix'),
    hq: has('hq'),
    ...own,
  };
  callControl.startModule('cadViewer', { model, startParams });
  return true;
}

/** The same for a model that the product catalogue names. */
export const openCadViewer = (shell: Needs) => (content?: Partial<ToShell['products:open-cad-viewer']>) => {
  const { model, qualitySetting: quality } = content ?? {};
  if (model && quality) startCadViewer(shell, model.metadata, { id: model._id, quality });
};
