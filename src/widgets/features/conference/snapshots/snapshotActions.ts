import { deliver } from '../../../../shared/requests/deliver.ts';
import { createPhotoStore } from '../../../../shared/requests/photoStore.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { videoSender } from '../members.ts';
import { createNotices } from '../notices/notices.ts';
import { createDeviceSwitches } from '../toolbar/deviceSwitches.ts';
import { createSnapshots, LONGEST_UPLOAD, NO_PHOTO, type SnapShot } from './snapshots.ts';
import { createSnapshotService } from './snapshotService.ts';

/** In ms. For so long the server may take to list an uploaded picture. */
const LONGEST_WAIT = 30_000;
/** The reason with which a wait for the photo ends when somebody chose the other quality. */
const CHOSEN = 'chosen';

/** "remote" is the sender's photo, "local" the picture that the dialog shows. */
export type Quality = 'remote' | 'local';

type Purpose = 'save' | 'whiteboard';

/** What the buttons of the snapshot dialog do. */
export function createSnapshotActions({
  createLogger,
  line,
  platformService,
  restClient,
  service,
  shellBridge,
  widgetsStore,
}: Pick<
  Widgets,
  'createLogger' | 'line' | 'platformService' | 'restClient' | 'service' | 'shellBridge' | 'widgetsStore'
>) {
  const { beforeLeaving, received, sendConferenceAction, isJoined, states } = service(createConference);
  const { addSnackbarToQueue, showCustomSnackbar } = service(createNotices);
  const { snapShot, closeSnapshotDialog, takeConferenceSnapshot, tellOthers } = service(createSnapshots);
  const logger = createLogger('Snapshot Dialog');
  const current = () => conferenceSlice.of(widgetsStore.getState());
  const files = () => current().currentParticipant.live.files.map(({ name }) => name);
  /** The files that belong to earlier snapshots. None is taken for the photo that is awaited. */
  const knownFiles = new Set<string>();
  /** Set while the sender's photo is awaited, which may take a minute and more. */
  let photoWait: AbortController | undefined;
  const storeOnce = createPhotoStore({
    line,
    me: () => widgetsStore.getState().user.me.user?._id,
    list: (signal) => restClient.call('GET /api/files/photos', { signal }),
    get: (id, signal) => restClient.call('GET /api/files/get/:id', { id, responseType: 'blob', signal }),
  });

  /** Resolves with the name of such a file when the server lists one for this member. */
  function nextFile(isMeant: (name: string) => boolean, time: number, wait?: AbortSignal): Promise<string> {
    const { callID } = current().call;
    const life = new AbortController();
    return new Promise<string>((resolve, reject) => {
      const timer = setTimeout(() => reject(new Error('The snapshot was not published in time.')), time);
      function look() {
        const name = files().find(isMeant);
        if (name !== undefined) {
          knownFiles.add(name);
          resolve(name);
        } else if (wait?.aborted || current().call.callID !== callID)
          reject(new Error('Nobody can publish the snapshot now.'));
      }
      const forget = widgetsStore.subscribe(look);
      wait?.addEventListener('abort', look, life);
      life.signal.addEventListener('abort', () => {
        clearTimeout(timer);
        forget();
      });
      look();
    }).finally(() => life.abort());
  }

  /**
   * Resolves when the picture that the dialog shows is stored; for the whiteboard with its name, once it is among this
   * member's files.
   */
  async function deliverShown(
    { callID, image }: SnapShot,
    purpose: Purpose,
    signal: AbortSignal,
  ): Promise<string> {
    const data = image?.src ?? '';
    const send = async () => {
      const filename = await takeConferenceSnapshot({ imageData: data, callID, signal });
      knownFiles.add(filename);
      return filename;
    };
    if (purpose === 'save') {
      await storeOnce({ callID, data }, send, signal);
      return '';
    }
    const filename = await deliver(send, { line, signal });
    return nextFile((name) => name === filename, LONGEST_WAIT);
  }

  /**
   * Resolves with the name of the sender's photo when it is among this member's files. Fails when it can't come any
   * more, or nobody waits for it.
   */
  async function deliverPhoto(snapshot: SnapShot, wait: AbortController): Promise<string> {
    const { photographer = '' } = snapshot;
    function look() {
      const sender = current().call.activeArea.participants.find(({ id }) => id === photographer);
      if (!sender || sender.isTimedOut || snapShot.get() !== snapshot) wait.abort();
    }
    look();
    wait.signal.throwIfAborted();
    const before = new Set(files());
    const isNew = (name: string) => !before.has(name) && !knownFiles.has(name);
    const ask = () =>
      sendConferenceAction({ name: 'request_publish_snapshot', params: {}, destination: photographer });
    ask();
    const ends = [
      // The request may have been lost with the line, and the photo may have come with the new state.
      states.on('caughtUp', () => files().length === before.size && ask()),
      widgetsStore.subscribe(look),
      snapShot.watch(look),
      received.on('notification', ({ params: { id, originId } }) => {
        if (id === NO_PHOTO && originId === photographer) wait.abort();
      }),
    ];
    return nextFile(isNew, LONGEST_UPLOAD + LONGEST_WAIT, wait.signal).finally(() =>
      ends.forEach((end) => end()),
    );
  }

  function tellCameraFailure(error: unknown): void {
    logger.error(error);
    showCustomSnackbar('CAM_ERROR_ACCESS');
  }

  return {
    /** Stops waiting for the photo, and takes the picture that the dialog shows. */
    takeShownInstead: () => photoWait?.abort(CHOSEN),

    /** Saves the snapshot or opens it on the whiteboard. After a failure the dialog is open again, with its picture. */
    async publish(quality: Quality, purpose: Purpose): Promise<void> {
      const shown = snapShot.get();
      if (!shown?.image) return;
      const imageData = shown.image.src;
      const isOpen = () => snapShot.get() === shown;
      const isWanted = () => current().call.callID === shown.callID && (isOpen() || purpose === 'save');
      const nameAfter = (delivery: Promise<string>) =>
        delivery.catch((error: unknown) => void logger.error(error));
      const life = new AbortController();
      let isUnderWay = false;
      // A member who hangs up can't wait for the sender's photo any longer, so the picture itself is saved.
      const handOver = () => {
        life.abort();
        const picture = { callID: shown.callID, data: imageData, isUnderWay };
        shellBridge.send('conference:unsaved-snapshot', picture);
      };
      // Whoever closes the dialog wants no board any more.
      const forget =
        purpose === 'save' ? beforeLeaving(handOver) : snapShot.watch(() => isOpen() || life.abort());

      const wait = new AbortController();
      /** Undefined until the picture is there. */
      let filename: string | void = undefined;
      if (quality === 'remote') {
        photoWait = wait;
        filename = await nameAfter(deliverPhoto(shown, wait));
      }
      const isPhotoMissing = quality === 'remote' && filename === undefined && wait.signal.reason !== CHOSEN;
      if (filename === undefined && isWanted() && !life.signal.aborted) {
        isUnderWay = true;
        filename = await nameAfter(deliverShown(shown, purpose, life.signal));
      }
      forget();
      if (life.signal.aborted) return;
      if (filename === undefined) {
        if (!isWanted()) return;
        if (!snapShot.get()) snapShot.set(shown);
        return addSnackbarToQueue('SNAPSHOT_FAILED');
      }
      const wasOpen = isOpen();
      if (wasOpen) closeSnapshotDialog();
      if (purpose === 'save') {
        addSnackbarToQueue(isPhotoMissing ? 'SAVED_SNAPSHOT_MEDIUM' : 'SAVED_SNAPSHOT');
        if (isWanted()) tellOthers('REMOTE_SAVED_SNAPSHOT');
      } else if (wasOpen) {
        const params = { open: true, feature: 'whiteboard', data: { image: filename } };
        sendConferenceAction({ name: 'feature', params, destination: 'me' });
      }
    },

    /** Puts a photo of the phone's camera application in the place of the picture. */
    async takeNativePhoto(): Promise<void> {
      const shown = snapShot.get();
      // Android gives the camera to one program at a time.
      const lendsCamera = platformService.isAndroid();
      if (lendsCamera)
        sendConferenceAction({ name: 'mute_session', params: { type: 'video' }, destination: 'me' });
      tellOthers('REMOTE_TRIGGERED_HQ_SNAPSHOT');
      const image = await service(createSnapshotService).takeMobileNativeSnapshot().catch(tellCameraFailure);
      if (image && shown && snapShot.get() === shown) snapShot.set({ ...shown, image });
      // After a quick refusal the server may not have taken the mute yet.
      const { call, currentParticipant } = current();
      const isFree = (videoSender(call) ?? currentParticipant).id === currentParticipant.id;
      if (lendsCamera && isFree && isJoined()) await service(createDeviceSwitches).showCamera();
    },
  };
}
