import type { Platform } from '../platform.ts';
import type { StoredDevice } from '../storage/storage.ts';
import { NO_CAMERA, NO_MICROPHONE } from './devices.ts';
import { unknownQuality, type QualityTable, type ConnectionType, type TorchCapability } from './quality.ts';

/** `bitrate` is no word of the browser's: the conference screen reads it. */
type VideoConstraints = MediaTrackConstraints & { bitrate?: number };

interface Line {
  connectionType: ConnectionType;
  qualitySettings: QualityTable;
}

/**
 * The device is asked for exactly: for a mere wish, browsers open the first device instead. Without an id any will do.
 */
const exactly = (device: StoredDevice) =>
  device && device.deviceId ? { deviceId: { exact: device.deviceId } } : undefined;

export function audioConstraints(
  microphone: StoredDevice,
  { connectionType, qualitySettings }: Line,
  platform: Pick<Platform, 'iOS' | 'vuzix'>,
): MediaStreamConstraints {
  if (microphone && microphone.deviceId === NO_MICROPHONE.deviceId) return { audio: false, video: false };
  const { audio: mayPick } = qualitySettings[connectionType] ?? unknownQuality;
  // Glasses and iPhones route the sound themselves.
  const picksById = mayPick && !platform.vuzix && !platform.iOS;
  return { audio: (picksById && exactly(microphone)) || true, video: false };
}

export function cameraConstraints(
  camera: StoredDevice,
  { connectionType, qualitySettings }: Line,
): MediaStreamConstraints {
  if (!camera || camera.deviceId === NO_CAMERA.deviceId) return { audio: false, video: false };
  const { width, height, fps = 60 } = qualitySettings[connectionType] ?? unknownQuality;
  const video: VideoConstraints = { ...exactly(camera), width, height };
  if (connectionType !== 'BEST') video.frameRate = { min: 1, ideal: fps, max: fps };
  return { audio: false, video };
}

/** The constraints for one side of a phone or tablet. iPhones refuse an exact side. */
export function facingConstraints(
  isFront: boolean,
  { connectionType, qualitySettings }: Line,
  platform: Pick<Platform, 'iOS'>,
  torch?: TorchCapability,
): MediaStreamConstraints {
  const facing = isFront ? 'user' : 'environment';
  const entry = qualitySettings[connectionType] ?? qualitySettings.UMTS ?? unknownQuality;
  const side = entry.user && entry.environment && entry[facing];
  // If there are several back cameras, Android takes the one with the torch when asked for its size and frame rate.
  const lit = side && !isFront && !platform.iOS ? torch : undefined;
  const { bitrate, ...picture } = { ...entry, ...side };
  const width = lit?.width ?? picture.width;
  const height = lit?.height ?? picture.height;
  const frameRate = lit?.frameRate ?? picture.fps;
  const video: VideoConstraints = {
    facingMode: platform.iOS ? facing : { exact: facing },
    width,
    height,
    bitrate,
  };
  if (frameRate) video.frameRate = frameRate;
  return { audio: false, video };
}
