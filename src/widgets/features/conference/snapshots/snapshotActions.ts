import { createPhotoStore } from '../../../../shared/requests/photoStore.ts';
import { statusOf } from '../../../app/server/restClient.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { createFeatureController } from '../featureController.ts';
import { videoSender } from '../members.ts';
import { createNotices } from '../notices/notices.ts';
import { createDeviceSwitches } from '../toolbar/deviceSwitches.ts';
import { createSnapshots, LONGEST_UPLOAD, type SnapShot } from './snapshots.ts';
import { createSnapshotService } from './snapshotService.ts';

/** For the server to list a picture that was uploaded. */
const LONGEST_WAIT = 30_000;
/** The sender's line may be dead without a word, and the question for their photo gone with it. */
const ASK_EVERY = 20_000;

/** "remote" is the sender's photo, "local" the picture that the dialog shows. */
export type Quality = 'remote' | 'local';

type Purpose = 'save' | 'whiteboard';

/** What the buttons of the snapshot dialog do. */
export function createSnapshotActions({
  createLogger,
  platformService,
  restClient,
  service,
  widgetsStore,
}: Pick<Widgets, 'createLogger' | 'platformService' | 'restClient' | 'service' | 'widgetsStore'>) {
  const { beforeLeaving, sendConferenceAction, isJoined } = service(createConference);
  const { addSnackbarToQueue, showCustomSnackbar } = service(createNotices);
  const { snapShot, closeSnapshotDialog, takeConferenceSnapshot, tellOthers } = service(createSnapshots);
  const logger = createLogger('Snapshot Dialog');
  const current = () => conferenceSlice.of(widgetsStore.getState());
  const files = () => current().currentParticipant.live.files.map(({ name }) => name);
  /** Each belongs to one snapshot. */
  const knownFiles = new Set<string>();
  const storeOnce = createPhotoStore({
    me: () => widgetsStore.getState().user.me.user?._id,
    list: (signal) => restClient.call('GET /api/files/photos', { signal }),
    get: (id, signal) => restClient.call('GET /api/files/get/:id', { id, responseType: 'blob', signal }),
    isAnswer: (error) => statusOf(error) !== undefined,
  });

  /** Resolves when the server lists such a file for this member. */
  function nextFile(isMeant: (name: string) => boolean, time: number, photographer?: string): Promise<void> {
    const { callID } = current().call;
    const life = new AbortController();
    return new Promise<void>((resolve, reject) => {
      const timer = setTimeout(() => reject(new Error('The snapshot was not published in time.')), time);
      function look() {
        const { call } = current();
        const name = files().find(isMeant);
        const isGone = photographer && !call.activeArea.participants.some(({ id }) => id === photographer);
        if (name !== undefined) {
          knownFiles.add(name);
          resolve();
        } else if (isGone || call.callID !== callID)
          reject(new Error('Nobody can publish the snapshot now.'));
      }
      const forget = widgetsStore.subscribe(look);
      life.signal.addEventListener('abort', () => {
        clearTimeout(timer);
        forget();
      });
      look();
    }).finally(() => life.abort());
  }

  /** Resolves with the file's name. When that got lost with the answer, a picture may be saved all the same. */
  async function upload({ callID, image }: SnapShot, purpose: Purpose): Promise<string | undefined> {
    const data = image?.src ?? '';
    const names: string[] = [];
    const send = async () => names.push(await takeConferenceSnapshot({ imageData: data }));
    await (purpose === 'save' ? storeOnce({ callID, data }, send) : send());
    return names[0];
  }

  /** Resolves when the picture is among this member's files. */
  async function deliver(snapshot: SnapShot, quality: Quality, purpose: Purpose): Promise<void> {
    if (quality === 'local') {
      const filename = await upload(snapshot, purpose);
      if (filename === undefined) return;
      knownFiles.add(filename);
      return nextFile((name) => name === filename, LONGEST_WAIT);
    }
    const { photographer } = snapshot;
    if (!photographer) throw new Error('Nobody was asked for a photo.');
    const before = new Set(files());
    const isNew = (name: string) => !before.has(name) && !knownFiles.has(name);
    const ask = () =>
      sendConferenceAction({ name: 'request_publish_snapshot', params: {}, destination: photographer });
    ask();
    const timer = setInterval(ask, ASK_EVERY);
    return nextFile(isNew, LONGEST_UPLOAD + LONGEST_WAIT, photographer).finally(() => clearInterval(timer));
  }

  function tellCameraFailure(error: unknown): void {
    logger.error(error);
    showCustomSnackbar('CAM_ERROR_ACCESS');
  }

  return {
    /** After a failure the dialog is there, with its picture. */
    async publish(quality: Quality, purpose: Purpose): Promise<void> {
      const shown = snapShot.get();
      if (!shown?.image) return;
      const imageData = shown.image.src;
      const isOpen = () => snapShot.get() === shown;
      const isWanted = () => current().call.callID === shown.callID && (isOpen() || purpose === 'save');
      let uploaded: Promise<unknown> | undefined;
      function arrives(from: Quality) {
        const delivery = deliver(shown!, from, purpose).then(
          () => true,
          (error: unknown) => logger.error(error),
        );
        if (from === 'local') uploaded = delivery;
        return delivery;
      }
      // Whoever hangs up can't wait for the sender's photo any longer.
      const keepPicture = () => uploaded ?? takeConferenceSnapshot({ imageData });
      const forget = purpose === 'save' ? beforeLeaving(keepPicture) : () => {};

      let isThere = await arrives(quality);
      // Who has closed the dialog can't choose the other quality any more.
      const isInstead = !isThere && quality === 'remote' && isWanted() && !isOpen();
      if (isInstead) isThere = await arrives('local');
      forget();
      if (!isThere) {
        if (!isWanted()) return;
        if (!snapShot.get()) snapShot.set(shown);
        const canChoose = quality === 'remote' && !isInstead;
        return addSnackbarToQueue(canChoose ? 'SNAPSHOT_PHOTO_MISSING' : 'SNAPSHOT_FAILED');
      }
      const wasOpen = isOpen();
      if (wasOpen) closeSnapshotDialog();
      if (purpose === 'save') {
        addSnackbarToQueue(isInstead ? 'SAVED_SNAPSHOT_MEDIUM' : 'SAVED_SNAPSHOT');
        tellOthers('REMOTE_SAVED_SNAPSHOT');
      } else if (wasOpen) service(createFeatureController).onSnapshotInWhiteboard(files().length);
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
