import type { Shell } from '../shell.ts';

const WIDEST = 1920;
const FRAME_RATE = 15;

/** Today's browsers refuse the older `mandatory` form for a display. */
const createScreenMediaConstraints = (): DisplayMediaStreamOptions => ({
  video: { width: { max: WIDEST }, frameRate: { max: FRAME_RATE } },
  audio: false,
});

type Needs = Pick<Shell, 'broadcasts' | 'host' | 'storage' | 'toast'>;

/** Browsers bring their own picker. For the desktop program, whoever hears `screenShare:choose` asks the person. */
export async function captureScreen({ broadcasts, host, storage, toast }: Needs): Promise<MediaStream> {
  if (!host.captureSources) return navigator.mediaDevices.getDisplayMedia(createScreenMediaConstraints());
  await new Promise((resolve, reject) => broadcasts.send('screenShare:choose', { resolve, reject }));
  const video: MediaTrackConstraints & { mandatory: object } = {
    mandatory: {
      chromeMediaSource: 'desktop',
      chromeMediaSourceId: storage.data.selectedScreen,
      maxWidth: WIDEST,
      maxFrameRate: FRAME_RATE,
    },
  };
  return navigator.mediaDevices.getUserMedia({ audio: false, video }).catch((error: unknown) => {
    toast.show({ text: 'dialog.screenshare.text.notShared', type: 'error' });
    throw error;
  });
}
