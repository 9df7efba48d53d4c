import type { ToShell } from '../../../protocol/contract.ts';
import type { Shell } from '../../core/shell.ts';

/** Shows a model of the product catalogue in the 3D viewer, in a call to everybody. */
export const openCadViewer =
  ({ callControl, feature }: Pick<Shell, 'callControl' | 'feature'>) =>
  (content?: Partial<ToShell['products:open-cad-viewer']>) => {
    const { model, qualitySetting } = content ?? {};
    if (!model || !qualitySetting || !feature.getFeature('CAD_VIEWER').isAccessable()) return;
    const { thumbnail, status, converted } = model.metadata;
    const has = (quality: 'lq' | 'mix' | 'hq') => (converted?.[quality] ?? null) !== null;
    callControl.startCAD();
    callControl.startModule('cadViewer', {
      model: {
        id: model._id,
        thumbnail,
        quality: qualitySetting,
        time: status?.time,
        filename: status?.filename,
        totalMeshes: status?.totalMeshes,
        lq: has('lq'),
        mix: has('mix'),
        hq: has('hq'),
      },
      startParams: { name: [], aMsgs: [] },
    });
  };
