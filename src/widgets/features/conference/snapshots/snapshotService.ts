import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { grabFrame, takePhoto } from './capture.ts';

/** The camera plugin's zeros mean JPEG and Base64, its one the camera itself. */
const NATIVE_PHOTO = {
  encodingType: 0,
  destinationType: 0,
  sourceType: 1,
  quality: 70,
  targetWidth: 1920,
  targetHeight: 1920,
  saveToPhotoAlbum: false,
  correctOrientation: true,
};

function isUsable(stream?: MediaStream): boolean {
  const [track] = stream?.active ? stream.getVideoTracks() : [];
  return track?.readyState === 'live' && track.enabled;
}

/** Whether a still picture of the call can be taken now, and the three ways to take it. */
export function createSnapshotService({
  platformService,
  service,
  shellBridge,
  widgetsStore,
}: Pick<Widgets, 'platformService' | 'service' | 'shellBridge' | 'widgetsStore'>) {
  const { mediaStreams } = service(createConference);
  const current = () => conferenceSlice.of(widgetsStore.getState());
  const video = () => current().currentParticipant.live.video;
  const shownStream = () => mediaStreams.get('video', video().receive ? 'remote' : 'local');
  const isBusy = () => current().call.activeArea.participants.some(({ live }) => live.video.inProgress);
  const isSending = () => video().send && !video().muted;

  const canTakeStreamSnapshot = () =>
    isUsable(shownStream()) && !isBusy() && (isSending() || video().receive);

  async function takeStreamSnapshot(): Promise<HTMLImageElement> {
    if (platformService.isIOSApp() && parent.parentTakeIosRTCSnapshot)
      return parent.parentTakeIosRTCSnapshot();
    const [track] = shownStream()?.getVideoTracks() ?? [];
    if (!track) throw new Error('There is no stream to capture a snapshot from');
    return grabFrame(track);
  }

  return {
    canTakeStreamSnapshot,
    canTakeFullSnapshot: () => isUsable(mediaStreams.get('video')) && !isBusy() && isSending(),
    canTakeMobileNativeSnapshot: () =>
      canTakeStreamSnapshot() &&
      Boolean(parent.navigator.camera) &&
      platformService.isMobile() &&
      !platformService.isSmartGlasses(),

    takeStreamSnapshot,

    async takeFullSnapshot(): Promise<HTMLImageElement> {
      const stream = mediaStreams.get('video');
      const [track] = stream?.getVideoTracks() ?? [];
      if (!stream || !track) throw new Error('There is no stream to capture a snaphsot from');
      const isCamera = !stream.isScreenStream && !stream.isExternal && !stream.isPlaceholder;
      const takesPhotos = isCamera && !platformService.isIOSApp() && !platformService.isAndroid();
      return takesPhotos ? takePhoto(track) : takeStreamSnapshot();
    },

    async takeMobileNativeSnapshot(): Promise<HTMLImageElement> {
      if (!parent.navigator.camera || !parent.parentTakeNativeSnapshot) {
        throw new Error('native camera plugin not available');
      }
      shellBridge.send('update-app-state-intent', { inIntent: true });
      try {
        return await parent.parentTakeNativeSnapshot(NATIVE_PHOTO);
      } finally {
        shellBridge.send('update-app-state-intent', { inIntent: false });
      }
    },
  };
}
