import type { CadModelDescriptor } from '../../../../protocol/cadModels.ts';
import type { CadCommands, CadViewerState } from '../../../../protocol/cadViewer.ts';
import { untilUp } from '../../../../shared/line.ts';
import { deliver, UnknownOutcome } from '../../../../shared/requests/deliver.ts';
import { newSince } from '../../../../shared/requests/surely.ts';
import { createQueue } from '../../../../ui/files/queue.ts';
import type { Shell } from '../../../core/shell.ts';
import { isOwn } from '../../files/rules.ts';
import { droppedParts, unseenParts } from '../state/capture.ts';
import type { LoadedScene } from '../state/viewer.ts';
import type { ViewerState } from '../state/viewerState.ts';
import { takePicture } from './takePicture.ts';

type Needs = Pick<Shell, 'auth' | 'callControl' | 'http' | 'logger' | 'ofSignIn'>;

/** A scene is recognised by being new in the list, so one is stored before the next is sent. */
const createTurns = () => createQueue(1);

const userOf = ({ auth }: Needs) => (auth.isLoggedIn() ? auth.getCurrentUser()._id : undefined);

/** Nobody has asked for it: a failure is only logged. */
export async function setThumb(shell: Needs, model: CadModelDescriptor, scene: LoadedScene) {
  const user = userOf(shell);
  if (!user) return;
  try {
    const body = { modelId: model.id, user, data: takePicture(scene, 'thumbnail') };
    await shell.http.call('POST /api/cadModels/setThumb', { body });
  } catch (error) {
    shell.logger.error(error);
  }
}

interface Moment {
  model: CadModelDescriptor;
  scene: LoadedScene;
  state: ViewerState;
  capture(): CadViewerState;
}

/** The request outlives the viewer, which may be closed right after. True once the scene is stored. */
export async function sendScene(
  shell: Needs,
  { name, hideObjects }: CadCommands['saveScene'],
  { model, scene, state, capture }: Moment,
) {
  const { callControl, logger } = shell;
  const { http, life, line, own, toast } = shell.ofSignIn();
  if (hideObjects && unseenParts(state, scene).length === scene.parts.size) {
    toast.show({ text: 'dialog.cadViewer.toast.emptyScene', type: 'warn' });
    return false;
  }
  const user = userOf(shell);
  if (!user) return false;
  try {
    const start = capture();
    const body = {
      callID: callControl.getCallID(),
      user,
      modelId: model.id,
      quality: model.quality,
      data: takePicture(scene, 'picture'),
      startParams: { name: [start.command], aMsgs: [start] },
      deleteObjects: hideObjects && scene.objectGotDeletableCapabilities ? droppedParts(state, scene) : [],
      name,
      ...scene.placement,
    };
    if (!line.isUp.get()) toast.show({ text: 'dialog.offline.text.noInternetConnection', type: 'info' });
    await own(createTurns)(async () => {
      await untilUp(line, life);
      const added = await newSince((signal) => http.call('GET /api/cadModels/models', { signal }));
      await deliver(() => http.call('POST /api/cadModels/saveScene', { body }), {
        line,
        signal: life,
        async find(end) {
          const found = await added(end);
          return found && found.some((one) => isOwn(one, user));
        },
      });
    });
    toast.show({ text: 'dialog.cadViewer.toast.savedScene', type: 'success' });
    return true;
  } catch (error) {
    logger.error(error);
    const isUnknown = error instanceof UnknownOutcome;
    const text = isUnknown ? 'general.label.error.unanswered' : 'dialog.cadViewer.toast.sceneNotSaved';
    toast.show({ text, type: 'error' });
    return false;
  }
}
