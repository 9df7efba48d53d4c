import type { Platform } from '../platform.ts';
import type { StoredDevice } from '../storage.ts';
import { NO_CAMERA, NO_MICROPHONE } from './devices.ts';
import { unknownQuality, type QualityTable, type ConnectionType } from './quality.ts';

/** `bitrate` is no word of the browser's: the conference screen reads it. */
type VideoConstraints = MediaTrackConstraints & { bitrate?: number };

interface Line {
  connectionType: ConnectionType;
  qualitySettings: QualityTable;
}

export function audioConstraints(
  microphone: StoredDevice,
  { connectionType, qualitySettings }: Line,
  platform: Pick<Platform, 'chrome' | 'android' | 'vuzix'>,
): MediaStreamConstraints {
  if (microphone && microphone.deviceId === NO_MICROPHONE.deviceId) return { audio: false, video: false };
  const { audio: mayPick } = qualitySettings[connectionType] ?? unknownQuality;
  const picksById = mayPick && (platform.chrome || platform.android) && !platform.vuzix;
  const audio =
    picksById && microphone && microphone.deviceId ? { deviceId: { exact: microphone.deviceId } } : true;
  return { audio, video: false };
}

export function cameraConstraints(
  camera: StoredDevice,
  { connectionType, qualitySettings }: Line,
): MediaStreamConstraints {
  if (!camera || camera.deviceId === NO_CAMERA.deviceId) return { audio: false, video: false };
  const { width, height, fps = 60 } = qualitySettings[connectionType] ?? unknownQuality;
  const video: VideoConstraints = { deviceId: camera.deviceId, width, height };
  if (connectionType !== 'BEST') video.frameRate = { min: 1, ideal: fps, max: fps };
  return { audio: false, video };
}

/** For phones and tablets. iPhones refuse an exact side. */
export function facingConstraints(
  isFront: boolean,
  { connectionType, qualitySettings }: Line,
  platform: Pick<Platform, 'iOS'>,
): MediaStreamConstraints {
  const facing = isFront ? 'user' : 'environment';
  const { width, height, fps, bitrate } =
    qualitySettings[connectionType] ?? qualitySettings.UMTS ?? unknownQuality;
  const video: VideoConstraints = {
    facingMode: platform.iOS ? facing : { exact: facing },
    width,
    height,
    bitrate,
  };
  if (fps) video.frameRate = fps;
  return { audio: false, video };
}
