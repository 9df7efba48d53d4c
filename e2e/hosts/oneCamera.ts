import { inEveryFrame } from './standIn.ts';

declare global {
  interface StandIns {
    /** Gives the camera to a track, or to another program. */
    takeCamera(taker?: MediaStreamTrack): void;
  }
}

/** Documented behaviour of phones: the camera serves one at a time. Opening it takes it from the former one. */
export const oneCamera = inEveryFrame(() => {
  if (window === top) {
    let owner: MediaStreamTrack | undefined;
    window.standIns.takeCamera = (taker) => {
      const former = owner;
      owner = taker;
      if (former?.readyState !== 'live') return;
      former.stop();
      former.dispatchEvent(new Event('ended'));
    };
  }
  const devices = navigator.mediaDevices;
  if (!devices) return;
  const capture = devices.getUserMedia.bind(devices);
  devices.getUserMedia = async (wanted) => {
    const stream = await capture(wanted);
    const [track] = stream.getVideoTracks();
    if (track) top!.standIns.takeCamera(track);
    return stream;
  };
});
