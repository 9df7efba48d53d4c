import type { CadScene } from '../../../../protocol/cadModels.ts';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import type { Dialogs } from '../../../core/overlays/dialogs.ts';
import { baseOf } from '../../files/rules.ts';
import type { SceneInputs } from './ScenePreview.tsx';

const ScenePreview = lazyPart(() => import('./ScenePreview.tsx'));

/** Opens the scene that a thumbnail shows, if it is among `scenes`; else the record itself. */
export function showScenePreview(
  dialogs: Pick<Dialogs, 'show'>,
  thumbnail: CadScene,
  scenes: readonly CadScene[],
  inputs: Omit<SceneInputs, 'file'>,
) {
  const locals = { ...inputs, file: baseOf(thumbnail, scenes) };
  return dialogs.show(ScenePreview, locals, { multiple: true, fullscreen: true }).catch(() => undefined);
}
