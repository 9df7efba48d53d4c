/*
 * Keeps a phone's camera in step with the session. Each call compares the former inputs with the
 * next ones: the quality table gives the constraints for the track being sent, and a turn to the
 * front camera or the end of sending switches the flashlight off. Between calls only the quality
 * last asked of each track is kept.
 */
import type { MarkedStream } from '../../../../media/streams.ts';
import type { SendOwnAction } from './sendOwnAction.ts';
import type { SessionHost } from './sessionHost.ts';
import type { SessionInputs } from './steps.ts';

interface Size {
  width?: ConstrainULong;
  height?: ConstrainULong;
}
type QualityEntry = Size & { fps?: number; user?: Size; environment?: Size };

/**
 * The constraints that the chosen connection quality sets for the camera; undefined when the table has no entry for it.
 */
function qualityConstraints({
  qualityConstraints,
  connectionQuality,
  availableDevices,
}: SessionInputs['settings']): MediaTrackConstraints | undefined {
  const entry = qualityConstraints[connectionQuality] as QualityEntry | undefined;
  if (!entry) return undefined;
  const { isUsingFacingMode, selectedFacingMode } = availableDevices;
  // Sizes by facing count only if the entry has both of them; otherwise its general size holds.
  const byFacing = isUsingFacingMode && entry.user && entry.environment;
  const { width, height } = byFacing ? entry[selectedFacingMode === 'user' ? 'user' : 'environment']! : entry;
  return { width, height, ...(entry.fps ? { frameRate: entry.fps } : {}) };
}

/**
 * Held weakly, so a track that is no longer used can be collected together with its entry.
 */
const appliedQuality = new WeakMap<MediaStreamTrack, string>();

function applyQuality(track: MediaStreamTrack, wanted?: MediaTrackConstraints): void {
  const quality = JSON.stringify(wanted);
  if (!wanted || appliedQuality.get(track) === quality) return;
  // Noted before the browser answers, so calls that follow meanwhile with the same quality don't
  // ask again.
  appliedQuality.set(track, quality);
  track
    .applyConstraints(wanted)
    .catch((error: unknown) => console.warn('Android quality setting could not be applied: ', error));
}

/** Makes a phone's sending camera follow the quality chosen, and gives up the flashlight with the rear camera. */
export function adjustCamera({
  stream,
  former,
  next,
  host: { isAndroid, isIOSApp },
  sendOwnAction,
}: {
  stream?: MarkedStream;
  former?: SessionInputs;
  next: SessionInputs;
  host: Pick<SessionHost, 'isAndroid' | 'isIOSApp'>;
  sendOwnAction: SendOwnAction;
}): void {
  const { liveState, settings } = next;
  const [track] = stream?.getVideoTracks() ?? [];
  if (track && liveState.video.send && isAndroid) applyQuality(track, qualityConstraints(settings));
  // Without former inputs there is no change to judge, so the light is left alone.
  if (!(isAndroid || isIOSApp) || !former) return;
  const { isUsingFacingMode, selectedFacingMode } = settings.availableDevices;
  const hasTurned =
    isUsingFacingMode &&
    selectedFacingMode === 'user' &&
    former.settings.availableDevices.selectedFacingMode === 'environment';
  const hasStopped = former.isSender && !next.isSender;
  if (hasTurned || hasStopped) sendOwnAction({ name: 'flashlight', params: { on: false } });
}
