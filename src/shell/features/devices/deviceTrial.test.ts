// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import { openDevices } from '../../../media/openDevices.ts';
import type { AvailableDevices } from '../../../protocol/bridge.ts';
import { NO_CAMERA, NO_MICROPHONE } from '../../core/devices/devices.ts';
import { createDeviceTrial } from './deviceTrial.ts';

const camera = { deviceId: 'cam', label: 'Camera' };
const microphone = { deviceId: 'mic', label: 'Microphone' };
/**
 * The selected entries are also in the lists, as they would be with everything plugged in. Tests
 * override single fields to unplug something.
 */
const devices: AvailableDevices = {
  videoInputDevices: [camera, { deviceId: 'cam2', label: 'Second' }, NO_CAMERA],
  audioInputDevices: [microphone, NO_MICROPHONE],
  audioOutputDevices: [],
  selectedCamera: camera,
  selectedMicrophone: microphone,
  selectedOutput: '',
};

/**
 * `stop` is a spy, so a test can count how often a track was closed.
 */
const track = (kind: string) => ({
  kind,
  stop: vi.fn(),
  getSettings: () => ({ deviceId: `${kind} in use` }),
});

/** `refuse` names the error for a request, or nothing when the devices open. */
function fakeMedia(refuse: Scene['refuse'] = () => '') {
  // Gathers the tracks of all requests, so those of an earlier one can still be looked at after
  // the next.
  const tracks: ReturnType<typeof track>[] = [];
  // A plain function, because an arrow function can't be called with `new`. The object it returns
  // becomes the result of `new MediaStream`.
  vi.stubGlobal('MediaStream', function stream(opened: object[]) {
    return { getTracks: () => opened };
  });
  // Either the whole request fails with the named error or it yields one track for each kind asked
  // for, video first. Code that wants to open what it can has to ask again with less.
  const getUserMedia = vi.fn(async (constraints: MediaStreamConstraints) => {
    const name = refuse(constraints);
    if (name) throw new DOMException('', name);
    const opened = (['video', 'audio'] as const).filter((kind) => constraints[kind]).map(track);
    tracks.push(...opened);
    return new MediaStream(opened as unknown as MediaStreamTrack[]);
  });
  return { tracks, getUserMedia };
}

/**
 * The trial has already started when this returns. The default for `found` replaces only
 * undefined, so an explicit null gets through and makes `refresh` reject.
 */
function setUp({ refuse, found = devices, iOS = false }: Partial<Scene> = {}) {
  const media = fakeMedia(refuse);
  const save = vi.fn();
  const refresh = vi.fn(async () => {
    if (!found) throw new Error('No list');
    return { availableDevices: found };
  });
  const needs = { deviceSettings: { refresh, save }, logger: { error() {} }, platform: { iOS } };
  const trial = createDeviceTrial(needs, media);
  trial.start();
  // A busy camera is asked twice.
  const settled = () => vi.waitUntil(() => trial.state.get().opened, { timeout: 5000 });
  return { ...media, trial, refresh, save, settled };
}

interface Scene {
  refuse: (constraints: MediaStreamConstraints) => string;
  /** Null: the browser fails to list them. */
  found: AvailableDevices | null;
  iOS: boolean;
}

test('another camera is opened after the first was let go, and saved', async () => {
  const { trial, tracks, getUserMedia, save, settled } = setUp();
  await settled();
  // A copy, since the next request pushes its tracks into the same array.
  const before = [...tracks];
  trial.choose({ camera: 'cam2' });
  // Checked without an await in between: the old tracks must be stopped within `choose` itself.
  // The microphone is closed along with the camera, hence two entries.
  expect(before.map(({ stop }) => stop.mock.calls.length)).toEqual([1, 1]);
  await settled();
  expect(getUserMedia.mock.lastCall?.[0].video).toMatchObject({ deviceId: { exact: 'cam2' } });
  trial.save();
  expect(save.mock.lastCall?.[0].selectedCamera).toEqual({ deviceId: 'cam2', label: 'Second' });
});

test('devices that open when nobody wants them any more are closed at once', async () => {
  const { tracks, getUserMedia } = fakeMedia();
  const life = new AbortController();
  const opened = openDevices({ camera: '', microphone: '' }, life.signal, { getUserMedia });
  // The request is already on its way here and still succeeds, so its tracks arrive after the
  // abort and have to be stopped then.
  life.abort();
  await opened;
  expect(tracks.map(({ stop }) => stop.mock.calls.length)).toEqual([1, 1]);
});

test('a camera that is busy for a moment after the call has closed it is opened all the same', async () => {
  const closedAt = Date.now();
  const { settled } = setUp({
    // Video is refused for the first 300 ms only, so a later attempt succeeds. Without a second
    // attempt the result would carry a `camera` trouble.
    refuse: ({ video }) => (video && Date.now() - closedAt < 300 ? 'NotReadableError' : ''),
  });
  expect(await settled()).not.toHaveProperty('camera');
});

test.each<[string, Scene['refuse'], object]>([
  ['everything is refused', () => 'NotAllowedError', { camera: 'refused', microphone: 'refused' }],
  [
    'only the camera is in use elsewhere',
    ({ video }) => (video ? 'NotReadableError' : ''),
    { camera: 'busy' },
  ],
  [
    'only the microphone is missing',
    ({ audio }) => (audio ? 'NotFoundError' : ''),
    { microphone: 'missing' },
  ],
])('says so when %s, and opens what it can', async (_, refuse, troubles) => {
  const { settled } = setUp({ refuse });
  // Taking the stream out leaves just the troubles, so `toEqual` also fails on one that wasn't
  // expected.
  const { stream, ...told } = (await settled())!;
  expect(told).toEqual(troubles);
  // The stream is null only when both kinds failed; with a single trouble the other device must
  // still be open.
  expect(stream === null).toBe(Object.keys(troubles).length === 2);
});

test('without any camera none is chosen for good', async () => {
  const found = { ...devices, videoInputDevices: [NO_CAMERA], selectedCamera: NO_CAMERA };
  const refuse: Scene['refuse'] = ({ video }) => (video ? 'NotFoundError' : '');
  const { trial, save, settled } = setUp({ found, refuse });
  expect(await settled()).toMatchObject({ camera: 'missing' });
  trial.save();
  // The camera is saved as undefined and not as NO_CAMERA: having none today must not be kept as a
  // choice to go without. The microphone is saved as usual.
  expect(save.mock.lastCall?.[0]).toMatchObject({
    selectedCamera: undefined,
    selectedMicrophone: microphone,
  });
});

test('devices that cannot be listed are opened all the same', async () => {
  const { settled } = setUp({ found: null });
  // `refresh` rejects here, yet both a video and an audio track are opened.
  expect((await settled())?.stream?.getTracks()).toHaveLength(2);
});

test('a refresh takes any camera when the chosen one was unplugged', async () => {
  const { trial, refresh, getUserMedia, settled } = setUp();
  await settled();
  // `slice(1)` removes "cam" and leaves "cam2", while `selectedCamera` still names the one that is
  // gone.
  refresh.mockResolvedValue({
    availableDevices: { ...devices, videoInputDevices: devices.videoInputDevices.slice(1) },
  });
  trial.tryAgain();
  await vi.waitFor(() => expect(getUserMedia).toHaveBeenCalledTimes(2));
  // With no `deviceId` in the constraints the browser is free to pick a camera, where an exact id
  // of an unplugged one would fail.
  expect(getUserMedia.mock.lastCall?.[0].video).not.toHaveProperty('deviceId');
});

test('on an iPhone a camera is chosen without opening anything', async () => {
  const { trial, getUserMedia } = setUp({ iOS: true });
  // Waits for the list instead of using `settled`, because nothing gets opened here.
  await vi.waitUntil(() => trial.state.get().devices);
  trial.choose({ camera: 'cam2' });
  expect(trial.save().cameraChanged).toBe(true);
  expect(getUserMedia).not.toHaveBeenCalled();
});

test('saving on an iPhone, which offers no microphone to choose, keeps nobody without one', async () => {
  const { trial, save } = setUp({ iOS: true, found: { ...devices, selectedMicrophone: NO_MICROPHONE } });
  await vi.waitUntil(() => trial.state.get().devices);
  trial.save();
  // The stored choice was NO_MICROPHONE, which the person couldn't change in this dialog, so the
  // real microphone from the list is saved in its place.
  expect(save.mock.lastCall?.[0].selectedMicrophone).toEqual(microphone);
});
