import { UnknownOutcome } from '../../../shared/requests/deliver.ts';
import { createPhotoStore } from '../../../shared/requests/photoStore.ts';
import { isRefusal } from '../../../shared/requests/RequestError.ts';
import { askBeforeReload } from '../../core/askBeforeReload.ts';
import { answerBefore } from '../../core/overlays/question.ts';
import type { Shell } from '../../core/shell.ts';
import { uploaderId } from './uploaderId.ts';

/** A picture that waits for the line is dropped with its person's sign-in, and never stored in the next one's name. */
export function createStoreOnce({
  auth,
  http,
  line,
  ofSignIn,
}: Pick<Shell, 'auth' | 'http' | 'line' | 'ofSignIn'>): ReturnType<typeof createPhotoStore> {
  const store = createPhotoStore({
    line,
    me: () => auth.getCurrentUser()._id,
    list: (signal) => http.call('GET /api/files/photos', { signal }),
    get: (id, signal) => http.call('GET /api/files/get/:id', { id, isFile: true, signal }),
  });
  return (picture, send, signal) => {
    const { life } = ofSignIn();
    return store(picture, send, signal ? AbortSignal.any([life, signal]) : life);
  };
}

/** Stores a picture of a call, which may be over by now. */
export async function savePicture(
  { auth, callControl, http }: Pick<Shell, 'auth' | 'callControl' | 'http'>,
  picture: Parameters<ReturnType<typeof createStoreOnce>>[0],
  storeOnce: ReturnType<typeof createStoreOnce>,
): Promise<void> {
  const { data } = picture;
  const save = (callID: string) =>
    storeOnce({ ...picture, callID }, () =>
      http.call('POST /api/snapshots/save', { body: { callID, id: uploaderId(auth), data } }),
    );
  await save(picture.callID).catch((error: unknown) => {
    // Some servers add nothing to a call that the person has left. Then the picture goes to their own files.
    if (picture.callID === callControl.getCallID() || !isRefusal(error)) throw error;
    return save('');
  });
}

/** Saves the snapshot of somebody who has hung up meanwhile, and tells them how that went. */
export async function saveSnapshot(
  shell: Pick<
    Shell,
    | 'auth'
    | 'broadcasts'
    | 'callControl'
    | 'dialogs'
    | 'http'
    | 'line'
    | 'logger'
    | 'ofSignIn'
    | 'platform'
    | 'socket'
    | 'texts'
    | 'toast'
  >,
  picture: Parameters<typeof savePicture>[1],
  storeOnce = createStoreOnce(shell),
): Promise<void> {
  const { auth, http, logger, ofSignIn, platform, socket, texts, toast } = shell;
  const { callID, data } = picture;
  const { life } = ofSignIn();
  const saving = new AbortController();
  askBeforeReload(platform, () => true, saving.signal);
  // Phone apps send no cookie: there only the connection tells the server which guest it is.
  const send = () =>
    http.call('POST /api/snapshots', { body: { callID, socketID: socket.id, id: uploaderId(auth), data } });
  try {
    await storeOnce(picture, send).catch((error: unknown) => {
      // Some servers take it from members only.
      if (!isRefusal(error)) throw error;
      return savePicture(shell, picture, storeOnce);
    });
    toast.show({ text: 'dialog.snapshot.notification.saved', type: 'success' });
  } catch (error) {
    logger.error('Could not save snapshot', error);
    if (life.aborted) return;
    const question = {
      title: texts.t('dialog.snapshot.button.saveSnapshot'),
      text: texts.t(
        error instanceof UnknownOutcome ? 'general.label.error.unanswered' : 'dialog.snapshot.text.notSent',
      ),
      ok: texts.t('general.button.tryAgain'),
      cancel: texts.t('general.button.noSave'),
      isCancelFinal: true,
    };
    if ((await answerBefore([], shell, question)) === true) await saveSnapshot(shell, picture, storeOnce);
  } finally {
    saving.abort();
  }
}
