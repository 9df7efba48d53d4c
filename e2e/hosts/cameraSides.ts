import { inEveryFrame } from './standIn.ts';

/**
 * Web standard: `facingMode` chooses a side. The browser's cameras look to none: the first plays the front camera, the
 * last the rear one.
 */
export const cameraSides = inEveryFrame(() => {
  const devices = navigator.mediaDevices;
  if (!devices) return;
  const capture = devices.getUserMedia.bind(devices);
  devices.getUserMedia = async (wanted = {}) => {
    if (typeof wanted.video !== 'object' || !wanted.video.facingMode) return capture(wanted);
    const { facingMode, ...rest } = wanted.video;
    const cameras = (await devices.enumerateDevices()).filter(({ kind }) => kind === 'videoinput');
    const camera = cameras.at(JSON.stringify(facingMode).includes('user') ? 0 : -1);
    if (!camera) return capture(wanted);
    return capture({ ...wanted, video: { ...rest, deviceId: { exact: camera.deviceId } } });
  };
});
