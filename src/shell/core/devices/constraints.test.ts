import { expect, test } from 'vitest';

import type { StoredDevice } from '../storage/storage.ts';
import { audioConstraints, cameraConstraints, facingConstraints } from './constraints.ts';
import { NO_CAMERA, NO_MICROPHONE } from './devices.ts';
import { builtInQuality, type ConnectionType } from './quality.ts';

const line = (connectionType: ConnectionType) => ({ connectionType, qualitySettings: { ...builtInQuality } });
const chosen: StoredDevice = { deviceId: 'a', label: 'A' };
const browser = { iOS: false, vuzix: false };
const exactly = (deviceId: string) => ({ deviceId: { exact: deviceId } });

test.each([
  ['the chosen one', chosen, 'LTE', browser, exactly('a')],
  ['the chosen one before the line is measured', chosen, '', browser, exactly('a')],
  ['any on an iPhone', chosen, 'LTE', { ...browser, iOS: true }, true],
  ['any on smart glasses', chosen, 'LTE', { ...browser, vuzix: true }, true],
  ['any when nothing was chosen', '', 'LTE', browser, true],
  ['none when none is wanted', NO_MICROPHONE, '', browser, false],
] as const)('the microphone is %s', (_, microphone, type, platform, audio) => {
  expect(audioConstraints(microphone, line(type), platform)).toEqual({ audio, video: false });
});

const { width, height } = builtInQuality.LTE!;
const large = builtInQuality.BEST!;
test.each([
  ['measured', 'LTE', { width, height, frameRate: { min: 1, ideal: 25, max: 25 } }],
  ['unknown', '', { width: 640, height: 480, frameRate: { min: 1, ideal: 60, max: 60 } }],
  ['the best', 'BEST', { width: large.width, height: large.height }],
] as const)('the camera of a line that is %s', (_, type, expected) => {
  expect(cameraConstraints(chosen, line(type)).video).toEqual({ ...exactly('a'), ...expected });
});

test.each([NO_CAMERA, ''] as const)('no camera opens for %j', (camera) => {
  expect(cameraConstraints(camera, line('LTE')).video).toBe(false);
});

test.each([
  ['front on an iPhone', true, true, 'user'],
  ['back on an iPhone', false, true, 'environment'],
  ['front elsewhere', true, false, { exact: 'user' }],
  ['back elsewhere', false, false, { exact: 'environment' }],
])('the side %s', (_, isFront, iOS, facingMode) => {
  const { video } = facingConstraints(isFront, line('HSDPA'), { iOS });
  expect(video).toEqual({ facingMode, width, height, frameRate: 25, bitrate: 2048 });
});

test('a side takes the UMTS picture while the line is unknown', () => {
  expect(facingConstraints(true, line(''), { iOS: true }).video).toMatchObject({ frameRate: 10 });
});

test('on Android the back camera is the one with the torch, the front camera keeps to the line', () => {
  const side = { width: 320, height: 240, fps: 7 };
  const { qualitySettings } = line('EDGE');
  const measured = { ...qualitySettings, EDGE: { ...qualitySettings.EDGE!, user: side, environment: side } };
  const torch = { width: 1920, height: 1080, frameRate: 30 };
  const open = (isFront: boolean) =>
    facingConstraints(isFront, { connectionType: 'EDGE', qualitySettings: measured }, { iOS: false }, torch);
  expect(open(false).video).toMatchObject(torch);
  expect(open(true).video).toMatchObject({ width: 320, height: 240, frameRate: 7 });
});
