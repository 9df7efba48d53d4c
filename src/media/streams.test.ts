/*
 * Runs the media stream service against fake capture devices and checks which stream it holds,
 * what it reports and how often it opens a camera. The tests build a fresh service with setUp, so
 * no held stream or pending opening passes from one to the next. Refusals are queued as one-time
 * mocks; after them getUserMedia opens a new stream again. Where retries or time limits matter,
 * fake timers stand in and are put back when the test finishes.
 */
import { expect, it, onTestFinished, vi } from 'vitest';

import { createStream, endByItself } from './streams.fixture.ts';
import { createMediaStreamService, LateStream } from './streams.ts';

// Vitest hoists this call above the imports. The factory can still use createStream, because it is
// read only when a placeholder is made.
vi.mock('./placeholders.ts', () => ({ createPlaceholder: () => createStream({ isPlaceholder: true }) }));

const CAMERA = { audio: false, video: true };

function setUp() {
  const getUserMedia = vi.fn(async () => createStream() as MediaStream);
  const onScreenShareEnded = vi.fn();
  const devices = { getUserMedia, getDisplayMedia: async () => createStream() as MediaStream };
  return {
    getUserMedia,
    onScreenShareEnded,
    streams: createMediaStreamService({ devices, onScreenShareEnded }),
  };
}

it('opens a camera once for the same wish, and again after it ended', async () => {
  const { streams, getUserMedia } = setUp();
  const first = await streams.acquireUserStream('video', CAMERA);
  // The copied object shows that constraints are compared by content. Of the three requests here
  // only the first and the last open a camera, hence two calls.
  expect(await streams.acquireUserStream('video', { ...CAMERA })).toEqual(first);
  endByItself(first.stream);
  await streams.acquireUserStream('video', CAMERA);
  expect(getUserMedia).toHaveBeenCalledTimes(2);
});

it('switches off the camera that another stream replaces', async () => {
  const { streams } = setUp();
  const { stream } = await streams.acquireUserStream('video', CAMERA);
  const screen = await streams.acquireDisplayStream();
  expect([stream.active, streams.get('video')]).toEqual([false, screen.stream]);
});

it.each([
  ['answers late', 10_000, () => createStream()],
  ['is refused', 1000, () => Promise.reject(new DOMException('no', 'NotAllowedError'))],
])('goes on sharing a screen when a camera that was asked for before %s', async (_, time, outcome) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { streams, getUserMedia } = setUp();
  let answer: (stream: MediaStream | Promise<MediaStream>) => void = () => {};
  getUserMedia.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  // The expectation is attached before the screen aborts the wish, so the rejection already has a
  // handler when it comes.
  const overtaken = expect(streams.acquireUserStreamWithFallback('video', CAMERA)).rejects.toThrow(
    LateStream,
  );
  const { stream } = await streams.acquireDisplayStream();
  // 10,000 ms is past the 8000 ms patience and 1000 ms is within it. In both cases the aborted
  // wish must keep a placeholder from replacing the screen.
  await vi.advanceTimersByTimeAsync(time);
  // The outcome is made only now, so a refusal doesn't reject before something listens to it.
  answer(outcome());
  await overtaken;
  expect([streams.get('video'), stream.active]).toEqual([stream, true]);
});

it('tells of a screen share that the browser ended, not of a camera', async () => {
  const { streams, onScreenShareEnded } = setUp();
  endByItself((await streams.acquireUserStream('video', CAMERA)).stream);
  expect(onScreenShareEnded).not.toHaveBeenCalled();
  endByItself((await streams.acquireDisplayStream()).stream);
  expect(onScreenShareEnded).toHaveBeenCalledExactlyOnceWith('video');
});

it('sends a placeholder for a refused camera, and does not take it for the camera later', async () => {
  const { streams, getUserMedia } = setUp();
  getUserMedia.mockRejectedValueOnce(new DOMException('no', 'NotAllowedError'));
  expect(await streams.acquireUserStreamWithFallback('video', CAMERA)).toMatchObject({ constrained: false });
  expect(streams.get('video')?.isPlaceholder).toBe(true);
  // The placeholder carries equal constraints, but its mark rules out reuse, so getUserMedia is
  // asked again and now succeeds.
  expect(await streams.acquireUserStreamWithFallback('video', CAMERA)).toMatchObject({ constrained: true });
});

it('takes a camera that a dialog has closed only just now', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { streams, getUserMedia } = setUp();
  getUserMedia.mockRejectedValueOnce(new DOMException('busy', 'NotReadableError'));
  const taking = streams.acquireUserStreamWithFallback('video', CAMERA);
  await vi.runAllTimersAsync();
  // True means that the retry opened the camera within the patience; otherwise a placeholder would
  // have been registered.
  expect(await taking).toMatchObject({ constrained: true });
});

it('leaves a busy camera alone when the call has ended meanwhile', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { streams, getUserMedia } = setUp();
  getUserMedia.mockRejectedValueOnce(new DOMException('busy', 'NotReadableError'));
  const taking = expect(streams.acquireUserStreamWithFallback('video', CAMERA)).rejects.toThrow(LateStream);
  // Lets the first failure arrive, so that removeStreams falls into the wait before the next try.
  await vi.advanceTimersByTimeAsync(0);
  streams.removeStreams();
  await vi.runAllTimersAsync();
  await taking;
  expect(getUserMedia).toHaveBeenCalledOnce();
});

const onPhone = (text: string) => Object.assign(new Error(text), { name: 'MediaStreamError' });

it('takes any camera when none looks to the chosen side of an iPhone, but none that was refused', async () => {
  const { streams, getUserMedia } = setUp();
  const chosen = { video: { facingMode: { exact: 'environment' }, width: 640 } };
  getUserMedia.mockRejectedValueOnce(onPhone('constraints not satisfied'));
  await streams.acquireUserStream('video', chosen);
  // The service passes facingMode as undefined, which this matcher treats like an absent key.
  expect(getUserMedia).toHaveBeenLastCalledWith({ video: { width: 640 } });

  // Otherwise the live stream with equal constraints would be returned, and the denied request
  // would never be made.
  streams.removeStreams();
  getUserMedia.mockClear().mockRejectedValueOnce(onPhone('video denied'));
  await expect(streams.acquireUserStream('video', chosen)).rejects.toThrow('denied');
  expect(getUserMedia).toHaveBeenCalledOnce();
});

// A missing device counts as lost, and without a facingMode no other camera is tried. The last row
// asks for nothing, so it fails before getUserMedia is reached and expects zero calls.
it.each([
  ['refused', new DOMException('', 'NotAllowedError'), { video: true }],
  ['busy', new DOMException('', 'AbortError'), { video: true }],
  ['lost', new DOMException('', 'NotFoundError'), { video: { deviceId: { exact: 'usb' } } }],
  ['none', undefined, { video: false }],
])('says why there is no camera, and takes no other one: %s', async (trouble, error, wanted) => {
  const { streams, getUserMedia } = setUp();
  expect(streams.devices.video.get()).toBe('off');
  if (error) getUserMedia.mockRejectedValueOnce(error);
  await streams.acquireUserStreamWithFallback('video', wanted);
  expect(streams.devices.video.get()).toBe(trouble);
  expect(getUserMedia).toHaveBeenCalledTimes(error ? 1 : 0);
});

it('keeps the picture that the shell handed over, also while the devices are lent', async () => {
  const { streams, getUserMedia } = setUp();
  const stream = createStream({ isExternal: true });
  streams.registerStream('video', 'local', stream);
  // Lending passes over a stream of the shell. If it were stopped here, it would no longer be live
  // and the next request would open a camera.
  streams.lendLocalStreams();
  expect(await streams.acquireUserStreamWithFallback('video', CAMERA)).toEqual({ constrained: true, stream });
  expect(getUserMedia).not.toHaveBeenCalled();
});
