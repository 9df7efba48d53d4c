import type { DeviceState, MediaType } from '../protocol/conference.ts';
import { inTime } from '../shared/pause.ts';
import { state, type Readable } from '../shared/state.ts';
import type { CaptureDevices } from './captureDevices.ts';
import { openPatiently } from './openPatiently.ts';
import { permissionFor } from './permission.ts';
import { createPlaceholder } from './placeholders.ts';
import { refusalOf, troubleOf } from './refusals.ts';

type StreamSource = 'local' | 'remote';

/** A stream and where it comes from. */
export interface MarkedStream extends MediaStream {
  /** What it was captured with, or what a placeholder stands for. */
  constraints?: MediaStreamConstraints;
  isScreenStream?: boolean;
  /** Handed over by the shell: the picture of the 3D viewer. */
  isExternal?: boolean;
  isPlaceholder?: boolean;
  /** Why there is a placeholder, once that is known. */
  trouble?: DeviceState;
  /** Its device was lent to the shell, which sends new constraints when it is free again. */
  isLent?: boolean;
}

interface StreamChoice {
  type?: MediaType;
  source?: StreamSource;
}

type Held = Partial<Record<`${StreamSource} ${MediaType}`, MarkedStream>>;

/** In ms. If a device takes longer to open, the call begins without it. */
const PATIENCE = 8000;
/** In ms. A device that has not opened by then counts as refused. */
const LONGEST_ANSWER = 30_000;

const TYPES: MediaType[] = ['video', 'audio'];
const SOURCES: StreamSource[] = ['local', 'remote'];

export function isLive(stream?: MediaStream): boolean {
  return Boolean(stream?.active && stream.getTracks().some((track) => track.readyState !== 'ended'));
}

/** A screen that the person chose, or a stream of the shell. */
export const isIrreplaceable = (stream?: MarkedStream): boolean =>
  Boolean(stream?.isScreenStream || stream?.isExternal);

export function stopTracks(stream?: MediaStream): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}

export type MediaStreamService = ReturnType<typeof createMediaStreamService>;

/** The stream came after it was given up. Browsers use the same name when a device doesn't start. */
export class LateStream extends DOMException {
  constructor() {
    super('The stream came too late', 'AbortError');
  }
}

/** The shell has borrowed the device while it opened. */
export class LentStream extends LateStream {}

/** Opens any camera when none looks to the chosen side. A chosen device that is gone is not replaced by another. */
async function openChosen(
  capture: MediaDevices['getUserMedia'],
  constraints: MediaStreamConstraints,
  ensureWanted: () => void,
) {
  try {
    return await openPatiently(capture, constraints, ensureWanted);
  } catch (error) {
    const { video } = constraints;
    if (troubleOf(error) !== 'missing' || typeof video !== 'object' || !video.facingMode) throw error;
    return capture({ ...constraints, video: { ...video, facingMode: undefined } });
  }
}

/** Why a microphone or camera isn't there that was opened with these constraints. */
export function stateAfter(error: unknown, { audio, video }: MediaStreamConstraints): DeviceState {
  if (!audio && !video) return 'none';
  const trouble = troubleOf(error);
  return trouble === 'missing' ? 'lost' : trouble;
}

const deviceIn = (constraints?: MediaStreamConstraints) => {
  const { deviceId, facingMode }: MediaTrackConstraints = Object(constraints?.video);
  return JSON.stringify([constraints?.audio, deviceId, facingMode]);
};

/** Gives the running camera another size. Opened a second time, it would keep the one that it has. */
async function adjust(held: MarkedStream, { video }: MediaStreamConstraints): Promise<boolean> {
  const [track] = held.getVideoTracks?.() ?? [];
  if (!track?.applyConstraints || typeof video !== 'object') return false;
  try {
    await track.applyConstraints(video);
    return true;
  } catch {
    return false;
  }
}

/** Opens cameras and microphones, and knows the streams that are open. Nothing else opens them. */
export function createMediaStreamService({
  devices,
  onScreenShareEnded,
}: {
  devices?: CaptureDevices;
  /** The person ended it with the browser's own control. */
  onScreenShareEnded?: (type: MediaType) => void;
} = {}) {
  const streams = state<Held>({});
  /**
   * Each aborts when the streams of its type are removed, or a shared screen replaces them. A stream that was asked for
   * before comes too late then.
   */
  const wishes = { audio: new AbortController(), video: new AbortController() };
  /** The devices that may still answer. */
  const openings: Partial<Record<MediaType, object>> = {};

  const displayCapture = state(Boolean(devices?.getDisplayMedia));

  const get = (type: MediaType, source: StreamSource = 'local') => streams.get()[`${source} ${type}`];

  function deviceOf(type: MediaType): DeviceState {
    const held = get(type);
    const isDevice = held && !held.isPlaceholder && !isIrreplaceable(held);
    if (isDevice && isLive(held)) return 'live';
    if (openings[type]) return 'opening';
    if (held?.isLent) return 'lent';
    // A device that never opened is told as one that another program uses.
    if (held?.isPlaceholder) return held.trouble ?? 'busy';
    return isDevice ? 'lost' : 'off';
  }

  const tellChange = () => streams.set({ ...streams.get() });

  function registerStream(type: MediaType, source: StreamSource, stream?: MarkedStream): void {
    const former = get(type, source);
    if (!stream || stream === former) return;
    streams.set({ ...streams.get(), [`${source} ${type}`]: stream });
    if (source === 'remote') return;
    if (isIrreplaceable(stream)) stopOpening(type);
    stopTracks(former);
    for (const track of stream.getTracks()) {
      // Browsers send "ended" when a device is unplugged or forbidden, or sharing ends, and not after `stop()`.
      track.addEventListener('ended', () => {
        if (get(type) !== stream) return;
        tellChange();
        if (stream.isScreenStream) onScreenShareEnded?.(type);
      });
    }
  }

  /** Stops waiting for the device of this type, or only for that one `opening`. */
  function stopAwaiting(type: MediaType, opening = openings[type]): void {
    if (!opening || openings[type] !== opening) return;
    delete openings[type];
    tellChange();
  }

  function dropWish(type: MediaType, reason = new LateStream()): void {
    wishes[type].abort(reason);
    wishes[type] = new AbortController();
  }

  /** Gives up the device that is being opened; if it opens after all, it is closed. The present stream stays. */
  function stopOpening(type: MediaType, reason?: LateStream): void {
    dropWish(type, reason);
    stopAwaiting(type);
  }

  async function awaitDevice<T>(
    type: MediaType,
    constraints: MediaStreamConstraints,
    open: () => Promise<T>,
  ): Promise<T> {
    const { signal } = wishes[type];
    const opening = {};
    openings[type] = opening;
    tellChange();
    const limit = setInterval(async () => {
      // While the permission is "prompt", the browser waits for the person's answer.
      if ((await permissionFor(type)) !== 'prompt') stopAwaiting(type, opening);
    }, LONGEST_ANSWER);
    const end = new Promise<never>((_, reject) =>
      signal.addEventListener('abort', () => reject(signal.reason)),
    );
    try {
      return await Promise.race([open(), end]);
    } catch (error) {
      const held = get(type);
      if (held?.isPlaceholder && !signal.aborted) held.trouble = stateAfter(error, constraints);
      throw error;
    } finally {
      clearInterval(limit);
      stopAwaiting(type, opening);
    }
  }

  async function acquire(type: MediaType, constraints: MediaStreamConstraints, isScreenStream: boolean) {
    const held = get(type);
    const isSame = JSON.stringify(held?.constraints) === JSON.stringify(constraints);
    if (held && isSame && isLive(held) && !held.isPlaceholder && held.isScreenStream === isScreenStream) {
      return { stream: held };
    }
    if (!isScreenStream && !constraints.audio && !constraints.video) {
      throw new Error(
        `MEDIASTREAMSERVICE: media constraints does not contain audio nor video ${JSON.stringify(constraints)}`,
      );
    }
    const isSameCamera =
      !isScreenStream && deviceOf(type) === 'live' && deviceIn(held?.constraints) === deviceIn(constraints);
    if (held && isSameCamera && (await adjust(held, constraints))) {
      held.constraints = constraints;
      return { stream: held };
    }
    const capture = devices?.[isScreenStream ? 'getDisplayMedia' : 'getUserMedia']?.bind(devices);
    if (!capture) throw new Error('This page has no access to cameras, microphones or screens');
    const open = () => openNew(type, constraints, isScreenStream, capture);
    return isScreenStream ? open() : awaitDevice(type, constraints, open);
  }

  async function openNew(
    type: MediaType,
    constraints: MediaStreamConstraints,
    isScreenStream: boolean,
    capture: MediaDevices['getUserMedia'],
  ) {
    const { signal } = wishes[type];
    const opening = isScreenStream
      ? capture(constraints)
      : openChosen(capture, constraints, () => signal.throwIfAborted());
    const stream: MarkedStream = await opening.catch((error: unknown) => {
      // Some hosts have `getDisplayMedia` and refuse it always.
      if (isScreenStream && refusalOf(error) === 'NotSupportedError') displayCapture.set(false);
      throw error;
    });
    if (signal.aborted) stopTracks(stream);
    signal.throwIfAborted();
    registerStream(type, 'local', Object.assign(stream, { isScreenStream, constraints }));
    return { stream };
  }

  function forEachChosen(
    { type, source }: StreamChoice,
    act: (type: MediaType, source: StreamSource) => void,
  ) {
    for (const each of type ? [type] : TYPES) for (const from of source ? [source] : SOURCES) act(each, from);
  }

  function removeStreams(choice: StreamChoice = {}): void {
    const kept = { ...streams.get() };
    forEachChosen(choice, (type, source) => {
      if (source === 'local') {
        dropWish(type);
        stopTracks(kept[`local ${type}`]);
      }
      delete kept[`${source} ${type}`];
    });
    streams.set(kept);
    forEachChosen(choice, (each, from) => from === 'local' && stopAwaiting(each));
  }

  return {
    get,
    /** Tells when a stream came, went or ended by itself. */
    watch: streams.watch,
    /** Whether a screen can be shared, as far as is known. */
    displayCaptureAvailable: displayCapture as Readable<boolean>,
    registerStream,
    devices: {
      audio: { get: () => deviceOf('audio'), watch: streams.watch },
      video: { get: () => deviceOf('video'), watch: streams.watch },
    } satisfies Record<MediaType, Readable<DeviceState>>,

    /** Opens the microphone or camera, or takes the stream that already fits. Fails as the browser fails. */
    acquireUserStream: (type: MediaType, constraints: MediaStreamConstraints = {}) =>
      acquire(type, constraints, false),

    acquireDisplayStream: (constraints: DisplayMediaStreamOptions = {}) =>
      acquire('video', constraints, true),

    /** Never leaves the type without a stream: without a device it is a placeholder, and `constrained` is false. */
    async acquireUserStreamWithFallback(type: MediaType, constraints: MediaStreamConstraints = {}) {
      const held = get(type);
      if (held?.isExternal && isLive(held)) return { constrained: true, stream: held };
      const { signal } = wishes[type];
      const opening = acquire(type, constraints, false);
      const standIn = (trouble?: DeviceState) => {
        signal.throwIfAborted();
        registerStream(type, 'local', Object.assign(createPlaceholder(type), { constraints, trouble }));
      };
      try {
        const answer = await inTime(opening, PATIENCE);
        if (answer) return { constrained: true, ...answer };
      } catch (error) {
        standIn(stateAfter(error, constraints));
        return { constrained: false };
      }
      standIn();
      // When the device opens after all, it replaces the placeholder.
      return { constrained: false, opening };
    },

    /** Frees the devices for the shell's own dialogs. */
    lendLocalStreams(type?: MediaType): void {
      forEachChosen({ type, source: 'local' }, (each) => {
        // A shared screen or a stream of the shell uses no device, and could not be opened again.
        if (isIrreplaceable(get(each))) return;
        const isOpening = Boolean(openings[each]);
        const stream: MarkedStream | undefined =
          get(each) ?? (isOpening ? createPlaceholder(each) : undefined);
        if (!stream) return;
        stream.isLent = true;
        stopTracks(stream);
        if (!isOpening) return;
        // A device that opens now would be missing in the dialog.
        stopOpening(each, new LentStream());
        registerStream(each, 'local', stream);
      });
    },

    stopOpening,
    removeStreams,
    removeLocalStreams: (type?: MediaType) => removeStreams({ type, source: 'local' }),
  };
}
