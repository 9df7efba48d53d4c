import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { createFeatureController } from '../featureController.ts';
import { videoSender } from '../members.ts';
import { createNotices } from '../notices/notices.ts';
import { createSnapshots } from './snapshots.ts';
import { createSnapshotService } from './snapshotService.ts';

const LONGEST_WAIT = 30_000;

/** "remote" is the sender's photo, "local" the picture that the dialog shows. */
export type Quality = 'remote' | 'local';

/** What the buttons of the snapshot dialog do. */
export function createSnapshotActions({
  createLogger,
  platformService,
  service,
  widgetsStore,
}: Pick<Widgets, 'createLogger' | 'platformService' | 'service' | 'widgetsStore'>) {
  const { sendConferenceAction, mediaStreams, isJoined } = service(createConference);
  const { showCustomSnackbar } = service(createNotices);
  const { snapShot, closeSnapshotDialog, takeConferenceSnapshot, tellOthers } = service(createSnapshots);
  const logger = createLogger('Snapshot Dialog');
  const current = () => conferenceSlice.of(widgetsStore.getState());
  const countFiles = () => current().currentParticipant.live.files.length;

  /** Resolves when the server lists one more file for this member. */
  function nextFile(): Promise<void> {
    const before = countFiles();
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => {
        forget();
        reject(new Error('The snapshot was not published in time.'));
      }, LONGEST_WAIT);
      const forget = widgetsStore.subscribe(() => {
        if (countFiles() <= before) return;
        clearTimeout(timer);
        forget();
        resolve();
      });
    });
  }

  function requestPhoto(photographer?: string): void {
    const isThere = current().call.activeArea.participants.some(({ id }) => id === photographer);
    if (!photographer || !isThere) throw new Error('Who took the photo is gone.');
    sendConferenceAction({ name: 'request_publish_snapshot', params: {}, destination: photographer });
  }

  async function showCameraAgain(): Promise<void> {
    const { mediaConstraints, mediaCodecs } = widgetsStore.getState().settings;
    await mediaStreams.acquireUserStream('video', mediaConstraints.video);
    const params = { type: 'video', content: 'camera', codecs: mediaCodecs.video } as const;
    sendConferenceAction({ name: 'unmute_session', params, destination: 'me' });
  }

  function tellCameraFailure(error: unknown): void {
    logger.error(error);
    showCustomSnackbar('CAM_ERROR_ACCESS');
  }

  return {
    /** After a failure the dialog stays, with its picture. */
    async publish(quality: Quality, purpose: 'save' | 'whiteboard'): Promise<void> {
      const shown = snapShot.get();
      if (!shown?.image) return;
      try {
        if (quality === 'remote') requestPhoto(shown.photographer);
        else await takeConferenceSnapshot({ imageData: shown.image.src });
        await nextFile();
      } catch (error) {
        logger.error(error);
        if (snapShot.get() !== shown && quality === 'remote') return;
        return showCustomSnackbar(quality === 'remote' ? 'SNAPSHOT_PHOTO_MISSING' : 'SNAPSHOT_FAILED');
      }
      const isOpen = snapShot.get() === shown;
      if (isOpen) closeSnapshotDialog();
      if (purpose === 'save') {
        showCustomSnackbar('SAVED_SNAPSHOT');
        tellOthers('REMOTE_SAVED_SNAPSHOT');
      } else if (isOpen) service(createFeatureController).onSnapshotInWhiteboard(countFiles());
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
      if (lendsCamera && isFree && isJoined()) await showCameraAgain().catch(tellCameraFailure);
    },
  };
}
