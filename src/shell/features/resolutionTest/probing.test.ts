import { expect, onTestFinished, test, vi } from 'vitest';

import { builtInQuality } from '../../core/devices/quality.ts';
import { probeCameras, withFindings, workingFacings } from './probing.ts';

const medium = { width: 640, height: 480 };
const small = { width: 320, height: 240 };

test('each class takes its size, and a side with a single size does not count', () => {
  const findings = { user: [medium, small], environment: [medium] };
  expect(withFindings(builtInQuality, findings)).toMatchObject({
    LTE: { user: medium, environment: medium },
    UMTS: { user: small, environment: undefined },
    GPRS: { user: small, environment: medium },
  });
  expect(workingFacings(findings)).toEqual(['user']);
});

test.each([
  ['never answer', () => new Promise<MediaStream>(() => {})],
  ['open without a picture', async () => ({ getTracks: () => [] as object[] }) as MediaStream],
  [
    'refuse late',
    () =>
      new Promise<MediaStream>((_, reject) => setTimeout(reject, 7000, new DOMException('', 'AbortError'))),
  ],
])('cameras that %s hold the start for a moment only', async (_, getUserMedia) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const video = { srcObject: null, videoWidth: 0, videoHeight: 0, addEventListener() {} };
  const probing = probeCameras(video, () => {}, {
    getUserMedia,
    enumerateDevices: async () => [],
  });
  await vi.advanceTimersByTimeAsync(16_000);
  expect(await Promise.race([probing, 'still testing'])).toEqual({
    findings: { user: [], environment: [] },
    isVerified: false,
    torches: [],
  });
});

test('a camera with a torch is found, though none opens right after another was closed', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const video = Object.assign(new EventTarget(), { srcObject: null, videoWidth: 0, videoHeight: 0 });
  let closedAt = -Infinity;
  const getUserMedia = async ({ video: wanted }: MediaStreamConstraints) => {
    if (Date.now() - closedAt < 500) throw new DOMException('', 'NotReadableError');
    setTimeout(() => video.dispatchEvent(new Event('resize')));
    const isRear = JSON.stringify(wanted).includes('rear');
    const track = { stop: () => (closedAt = Date.now()), getCapabilities: () => ({ torch: isRear }) };
    return { getTracks: () => [track], getVideoTracks: () => [track] } as unknown as MediaStream;
  };
  const cameras = ['front', 'rear'].map((deviceId) => ({ kind: 'videoinput', deviceId }) as MediaDeviceInfo);
  const probing = probeCameras(video, () => {}, { getUserMedia, enumerateDevices: async () => cameras });
  await vi.runAllTimersAsync();
  expect((await probing).torches).toHaveLength(1);
});

test('a turned picture counts, one of another size does not, and every camera is closed again', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const video = Object.assign(new EventTarget(), { srcObject: null, videoWidth: 0, videoHeight: 0 });
  let opened = 0;
  const getUserMedia = vi.fn().mockImplementation(async ({ video: { facingMode } }) => {
    // The front camera stands upright; the rear one is in use elsewhere.
    if (facingMode.exact !== 'user') throw new Error('Busy');
    opened++;
    Object.assign(video, { videoWidth: 480, videoHeight: 640 });
    setTimeout(() => video.dispatchEvent(new Event('resize')));
    return { getTracks: () => [{ stop: () => opened-- }] };
  });
  const probing = probeCameras(video, () => {}, { getUserMedia, enumerateDevices: async () => [] });
  await vi.runAllTimersAsync();
  expect([(await probing).findings, opened]).toEqual([{ user: [medium], environment: [] }, 0]);
});
