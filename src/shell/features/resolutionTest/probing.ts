import { stop } from '../../../media/openDevices.ts';
import { inTime, pause } from '../../../shared/pause.ts';
import type { Facing, QualityTable, Size, TorchCapability } from '../../core/devices/quality.ts';

const CANDIDATES: Size[] = [
  { width: 1600, height: 1200 },
  { width: 640, height: 480 },
  { width: 321, height: 241 },
  { width: 320, height: 240 },
  { width: 354, height: 199 },
  { width: 256, height: 144 },
  { width: 213, height: 120 },
  { width: 160, height: 120 },
];
const FACINGS: Facing[] = ['user', 'environment'];
const STEP = Math.ceil(100 / (FACINGS.length * CANDIDATES.length));
/** A camera that was just closed refuses to open again. */
const REST = 500;
const LONGEST_PROBE = 5000;
/** In a row: more tries would only keep the person waiting. */
const MOST_SILENCES = 3;
const TOLERANCE = 10;

/** The sizes that each side delivers, the largest first. */
export type Findings = Record<Facing, Size[]>;

/** Which of the working sizes a class takes. */
const PLACES: Record<string, number> = { GPRS: -1, EDGE: -1, UMTS: 1, HSDPA: 0, LTE: 0, BEST: 0 };

export const withFindings = (table: QualityTable, { user, environment }: Findings): QualityTable =>
  Object.fromEntries(
    Object.entries(table).map(([name, entry]) => {
      const place = PLACES[name];
      return [
        name,
        place === undefined ? entry : { ...entry, user: user.at(place), environment: environment.at(place) },
      ];
    }),
  );

export const workingFacings = (findings: Findings) => FACINGS.filter((facing) => findings[facing].length > 1);

type Screen = Pick<HTMLVideoElement, 'srcObject' | 'videoWidth' | 'videoHeight' | 'addEventListener'>;

/** Tries every size on both cameras, showing each picture in `video`. */
export async function probeCameras(
  video: Screen,
  onProgress: (percent: number) => void,
  media: Pick<MediaDevices, 'getUserMedia' | 'enumerateDevices'> = navigator.mediaDevices,
) {
  let wasOpen = false;
  let silences = 0;

  /** What `look` finds in the camera's stream; nothing when the camera refuses or takes too long. */
  async function tryCamera<T>(wanted: MediaTrackConstraints, look: (stream: MediaStream) => Promise<T> | T) {
    if (silences === MOST_SILENCES) return undefined;
    if (wasOpen) await pause(REST);
    wasOpen = false;
    const opening = media.getUserMedia({ audio: false, video: wanted });
    opening.then(
      () => (wasOpen = true),
      () => {},
    );
    const answer = opening.then(look).then(
      (found) => ({ found }),
      () => ({ found: undefined }),
    );
    const heard = await inTime(answer, LONGEST_PROBE);
    silences = heard ? 0 : silences + 1;
    opening.then(stop, () => {});
    return heard ? heard.found : undefined;
  }

  async function pictureOf(stream: MediaStream): Promise<Size> {
    video.srcObject = stream;
    await new Promise((resolve) => video.addEventListener('resize', resolve, { once: true }));
    return { width: video.videoWidth, height: video.videoHeight };
  }

  const findings: Findings = { user: [], environment: [] };
  let percent = 0;
  for (const size of CANDIDATES) {
    for (const facing of FACINGS) {
      const picture = await tryCamera({ facingMode: { exact: facing }, ...size }, pictureOf);
      if (!picture) console.info('Failed to set resolution', size, facing);
      // A phone that stands upright turns its picture.
      if (picture && [picture.height, picture.width].includes(size.height)) findings[facing].push(size);
      onProgress((percent += STEP));
    }
  }

  const around = (ideal: number) => ({ min: ideal - TOLERANCE, max: ideal + TOLERANCE, ideal });
  let isVerified = true;
  for (const facing of FACINGS) {
    const size = findings[facing][1];
    const range = size && {
      facingMode: { exact: facing },
      width: around(size.width),
      height: around(size.height),
    };
    isVerified &&= Boolean(range && (await tryCamera(range, () => true)));
  }

  const torches: TorchCapability[] = [];
  for (const { kind, deviceId } of await media.enumerateDevices()) {
    if (kind !== 'videoinput') continue;
    const can = await tryCamera({ deviceId: { exact: deviceId } }, (stream) =>
      stream.getVideoTracks()[0]?.getCapabilities(),
    );
    if (!can || !('torch' in can) || !can.torch) continue;
    torches.push({
      width: can.width?.max ?? null,
      height: can.height?.max ?? null,
      frameRate: can.frameRate?.max ?? null,
    });
  }
  if (torches.length === 0) console.info('No camera with torch capability found.');
  return { findings, isVerified, torches };
}
