import { expect, test } from 'vitest';

import type { StoredDevice } from '../storage/storage.ts';
import { listDevices, NO_CAMERA, present } from './devices.ts';

const BROWSER = { iOS: false, androidApp: false };

const device = (kind: MediaDeviceKind, deviceId: string, label = '') => ({
  kind,
  deviceId,
  label,
  groupId: '',
});

test('devices without a name are numbered by kind', () => {
  const found = [
    device('videoinput', 'a'),
    device('audioinput', 'b'),
    device('videoinput', 'c', 'Microscope'),
    device('videoinput', 'd'),
  ];
  const { videoInputDevices, audioInputDevices } = listDevices(found, BROWSER);
  expect(videoInputDevices.map(({ label }) => label)).toEqual(['Camera 1', 'Microscope', 'Camera 2']);
  expect(audioInputDevices.map(({ label }) => label)).toEqual(['Audio 1']);
});

test.each([
  [false, ['Back camera', 'Front camera']],
  [true, ['Back camera', 'Front camera', 'Audio 1']],
])(
  "a plugin's devices are named by their side; a repeated id counts in the Android app (%s)",
  (androidApp, names) => {
    const found = [
      { kind: 'video', id: '0', facing: 'environment' },
      { kind: 'video', id: '1', facing: 'user' },
      { kind: 'audio', id: '0' },
    ];
    const { allMediaDevices, videoInputDevices } = listDevices(found, { iOS: false, androidApp });
    expect(allMediaDevices.map(({ label }) => label)).toEqual(names);
    expect(videoInputDevices.map(({ deviceId }) => deviceId)).toEqual(['0', '1']);
  },
);

test('iPhones have two outputs', () => {
  const { audioOutputDevices } = listDevices([device('audiooutput', 'a')], { ...BROWSER, iOS: true });
  expect(audioOutputDevices.map(({ label }) => label)).toEqual(['Speaker', 'Default']);
});

const old: StoredDevice = { deviceId: 'a', label: 'Old name' };
const now = device('videoinput', 'a', 'New name');
const hidden = device('videoinput', '');

test.each<[string, StoredDevice, MediaDeviceInfo['deviceId'][] | object[], StoredDevice]>([
  ['takes its new name', old, [now], now],
  ['is emptied when the device is gone', old, [device('videoinput', 'b')], ''],
  ['is emptied when no device is left', old, [], ''],
  ['stays while the browser hides the ids', old, [hidden], old],
  ['stays when it is "none"', NO_CAMERA, [now], NO_CAMERA],
  ['is emptied when it was made before ids were known', { deviceId: '', label: 'Camera 1' }, [now], ''],
])('a stored choice %s', (_, choice, devices, expected) => {
  expect(present(choice, devices as (typeof now)[])).toEqual(expected);
});
