import { inEveryFrame } from './standIn.ts';

/** Documented behaviour of Android's cameras: one that is still being closed is in use. */
export const busyCamera = inEveryFrame(() => {
  const devices = navigator.mediaDevices;
  if (!devices) return;
  // All frames of a page share one camera.
  const camera: { closedAt?: number } = Object(top);
  const track = MediaStreamTrack.prototype;
  const { stop } = track;
  track.stop = function () {
    const isCamera = this.kind === 'video' && this.label.startsWith('fake_device');
    if (isCamera && this.readyState === 'live') camera.closedAt = Date.now();
    stop.call(this);
  };
  const capture = devices.getUserMedia.bind(devices);
  devices.getUserMedia = async (wanted) => {
    if (wanted?.video && Date.now() - (camera.closedAt ?? 0) < 300)
      throw new DOMException('Could not start video source', 'NotReadableError');
    return capture(wanted);
  };
});
