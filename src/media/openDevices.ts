import { NO_CAMERA_ID, NO_MICROPHONE_ID } from '../protocol/bridge.ts';
import { openPatiently } from './openPatiently.ts';
import { troubleOf } from './refusals.ts';

/** Device ids; the empty text means any, "front" and "back" a phone's sides. */
export interface Wanted {
  camera: string;
  microphone: string;
}

type Trouble = ReturnType<typeof troubleOf> | 'insecure';

export interface OpenedDevices {
  /** Holds what could be opened. */
  stream: MediaStream | null;
  camera?: Trouble;
  microphone?: Trouble;
}

function videoFor(camera: string): MediaStreamConstraints['video'] {
  if (camera === NO_CAMERA_ID) return false;
  const size = { width: { ideal: 1280 }, height: { ideal: 720 } };
  if (camera === 'front') return { ...size, facingMode: 'user' };
  if (camera === 'back') return { ...size, facingMode: 'environment' };
  return { ...size, ...(camera && { deviceId: { exact: camera } }) };
}

function audioFor(microphone: string): MediaStreamConstraints['audio'] {
  if (microphone === NO_MICROPHONE_ID) return false;
  return microphone ? { deviceId: { exact: microphone } } : true;
}

export function stop(stream: MediaStream | null) {
  for (const track of stream?.getTracks() ?? []) track.stop();
}

/**
 * Opens both devices with one question to the user; when that fails, each alone, so that one broken device doesn't
 * cost the other. What opens after `signal` ended is closed at once.
 */
export async function openDevices(
  { camera, microphone }: Wanted,
  signal: AbortSignal,
  // Browsers offer no media devices to pages that are neither https nor on this machine.
  media: Pick<MediaDevices, 'getUserMedia'> | undefined = navigator.mediaDevices,
): Promise<OpenedDevices> {
  if (!media) return { stream: null, camera: 'insecure', microphone: 'insecure' };
  const video = videoFor(camera);
  const audio = audioFor(microphone);

  const ask = (constraints: MediaStreamConstraints) => media.getUserMedia(constraints);
  const take = async (opening: Promise<MediaStream>) => {
    const stream = await opening;
    if (signal.aborted) stop(stream);
    return stream;
  };

  if (!video && !audio) return { stream: null };
  try {
    return { stream: await take(openPatiently(ask, { video, audio }, () => signal.throwIfAborted())) };
  } catch (error) {
    if (!video) return { stream: null, microphone: troubleOf(error) };
    if (!audio) return { stream: null, camera: troubleOf(error) };
  }

  const opened: OpenedDevices = { stream: null };
  const tracks: MediaStreamTrack[] = [];
  for (const [device, constraints] of [
    ['microphone', { audio }],
    ['camera', { video }],
  ] as const) {
    if (signal.aborted) break;
    try {
      tracks.push(...(await take(ask(constraints))).getTracks());
    } catch (error) {
      opened[device] = troubleOf(error);
    }
  }
  if (tracks.length > 0) opened.stream = new MediaStream(tracks);
  return opened;
}
