import { state } from '../../../../shared/state.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { videoSender } from '../members.ts';
import { createNotices } from '../notices/notices.ts';
import { createSnapshotService } from './snapshotService.ts';

/** In ms. If the sender's photo takes longer, the viewer's own picture is taken instead. */
export const LONGEST_UPLOAD = 120_000;

/** The notification with which a sender answers who has no photo of that moment. */
export const NO_PHOTO = 'SNAPSHOT_PHOTO_MISSING';

export interface SnapShot {
  /** The call in which the snapshot was taken. It can't be used in another. */
  callID: string;
  /** Undefined while the picture is being taken. */
  image?: HTMLImageElement;
  /** This member sent the video when it was taken. */
  wasSending: boolean;
  /** The id of the member who was asked for a photo at the same moment. */
  photographer?: string;
}

type Needs = Pick<Widgets, 'createLogger' | 'restClient' | 'service' | 'socketService' | 'widgetsStore'>;

/** Takes the picture that the dialog shows, and uploads pictures into the call. */
export function createSnapshots({ createLogger, restClient, service, socketService, widgetsStore }: Needs) {
  const { sendConferenceAction } = service(createConference);
  const { showCustomSnackbar } = service(createNotices);
  const snapshotService = service(createSnapshotService);
  const snapShot = state<SnapShot | undefined>(undefined);
  const current = () => conferenceSlice.of(widgetsStore.getState());

  function tellOthers(id: `REMOTE_${'TRIGGERED' | 'TRIGGERED_HQ' | 'SAVED'}_SNAPSHOT`): void {
    const { currentParticipant: me } = current();
    const name = widgetsStore.getState().user.me.user?.name || me.name || me.id;
    sendConferenceAction({
      name: 'notification',
      params: { id, textParams: { '${0}': name } },
      destination: 'others',
    });
  }

  return {
    snapShot,
    tellOthers,
    closeSnapshotDialog: () => snapShot.set(undefined),

    async onTakeSnapshot(): Promise<void> {
      const { call, currentParticipant } = current();
      const wasSending = currentParticipant.live.video.send;
      const photographer = wasSending ? undefined : videoSender(call)?.id;
      if (photographer)
        sendConferenceAction({ name: 'request_trigger_snapshot', params: {}, destination: photographer });
      const pending = { callID: call.callID, wasSending, photographer };
      snapShot.set(pending);
      try {
        const { canTakeFullSnapshot, takeFullSnapshot, takeStreamSnapshot } = snapshotService;
        const image = await (canTakeFullSnapshot() ? takeFullSnapshot() : takeStreamSnapshot());
        if (snapShot.get() === pending) snapShot.set({ ...pending, image });
        showCustomSnackbar('TRIGGERED_SNAPSHOT');
        tellOthers('REMOTE_TRIGGERED_SNAPSHOT');
      } catch (error) {
        createLogger('Snapshot Dialog').error(error);
        showCustomSnackbar('CAMERA_UNAVAILABLE');
        if (snapShot.get() === pending) snapShot.set(undefined);
      }
    },

    /** Uploads a picture and publishes it among the files of `target`, under the name that it resolves with. */
    async takeConferenceSnapshot({
      imageData,
      callID = current().call.callID,
      target = 'me',
      signal,
    }: {
      imageData: string;
      callID?: string;
      target?: string;
      signal?: AbortSignal;
    }) {
      const { id: socketID, ids } = socketService;
      const { filename } = await restClient.call('POST /api/snapshots', {
        body: { callID, socketID, id: ids[0] ?? null, data: imageData },
        signal: AbortSignal.any([AbortSignal.timeout(LONGEST_UPLOAD), ...(signal ? [signal] : [])]),
      });
      signal?.throwIfAborted();
      // On a bad line that takes a while, and the person may be in another call by now.
      if (callID === current().call.callID)
        sendConferenceAction({ name: 'publish_snapshot', params: { filename }, destination: target });
      return filename;
    },
  };
}

/** Takes a photo when a viewer asks, and keeps it for them: it shows the moment of their own snapshot. */
export function followPhotoRequests(
  { createLogger, service, widgetsStore }: Needs,
  signal: AbortSignal,
): void {
  const { received, sendConferenceAction } = service(createConference);
  const logger = createLogger('Conference Actions');
  /** By the viewer who asked. Not every server names them; then all get the newest photo. */
  const photos = new Map<string | undefined, Promise<HTMLImageElement | void>>();
  /** The viewers whose photo is on its way. After a lost line they ask again. */
  const expecting = new Map<string | undefined, AbortController>();

  function takePhoto(asker?: string): void {
    // A photo that is still being sent would be taken for that of the new moment.
    expecting.get(asker)?.abort();
    expecting.delete(asker);
    photos.delete(asker);
    photos.delete(undefined);
    if (conferenceSlice.of(widgetsStore.getState()).currentParticipant.live.video.send)
      photos.set(asker, service(createSnapshotService).takeFullSnapshot().catch(logger.error));
  }

  async function publishPhoto(target?: string): Promise<void> {
    if (expecting.has(target)) return;
    const life = new AbortController();
    expecting.set(target, life);
    try {
      const photo = await (photos.get(target) ?? photos.get(undefined));
      life.signal.throwIfAborted();
      if (photo)
        await service(createSnapshots).takeConferenceSnapshot({
          imageData: photo.src,
          target,
          signal: life.signal,
        });
      // The camera has failed, or the viewer's first request went into a dead line.
      else if (target)
        sendConferenceAction({ name: 'notification', params: { id: NO_PHOTO }, destination: target });
      if (target) photos.delete(target);
    } finally {
      if (expecting.get(target) === life) expecting.delete(target);
    }
  }

  received.on('trigger_snapshot', ({ params }) => takePhoto(params.originId), { signal });
  received.on('publish_snapshot', ({ params }) => publishPhoto(params.originId).catch(logger.error), {
    signal,
  });
}
