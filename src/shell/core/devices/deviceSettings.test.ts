import { expect, test } from 'vitest';

import type { Platform } from '../platform.ts';
import type { Storage, StoredSettings } from '../storage/storage.ts';
import { createDetectDevices } from './detectDevices.ts';
import { createDeviceSettings } from './deviceSettings.ts';
import { createFacingMode } from './facingMode.ts';
import { builtInQuality } from './quality.ts';
import { createSessionConfigurator } from './sessionConfigurator.ts';

const present = [
  { kind: 'videoinput', deviceId: 'cam', label: 'Camera', groupId: '' },
  { kind: 'audioinput', deviceId: 'mic', label: 'Microphone', groupId: '' },
] as MediaDeviceInfo[];

function setUp(stored: Partial<StoredSettings> = {}, isPhone = false) {
  const connected = [...present];
  const data = {
    torchConstraints: [],
    possibleFacingModes: [],
    selectedFacingMode: '',
    selectedCamera: '',
    selectedMicrophone: '',
    selectedOutput: '',
    tempSelectedCamera: '',
    tempSelectedMicrophone: '',
    devicesSaved: false,
    ...stored,
  } as unknown as StoredSettings;
  const storage = {
    data,
    getSelectedCamera: () => data.selectedCamera,
    getSelectedMicrophone: () => data.selectedMicrophone,
  } as Storage;
  const platform = { iOS: false, android: isPhone, chrome: true, vuzix: false } as Platform;
  const media = { enumerateDevices: async () => [...connected] };
  const facingMode = createFacingMode({ platform, storage });
  const detectDevices = createDetectDevices({ storage, platform, logger: { warn() {} } }, media);
  const qosProvider = { getConnectionType: () => 'LTE' as const, qualitySettings: { ...builtInQuality } };
  const sessionConfigurator = createSessionConfigurator({ storage, platform, facingMode, qosProvider });
  const deviceSettings = createDeviceSettings({
    storage,
    texts: { t: (key) => key },
    detectDevices,
    facingMode,
    qosProvider,
    sessionConfigurator,
  });
  return { connected, data, detectDevices, deviceSettings };
}

const ids = (devices: { deviceId: string }[] = []) => devices.map(({ deviceId }) => deviceId);

test('a chosen loudspeaker is missed once it is gone, but not while the browser hides all', async () => {
  const speaker = { kind: 'audiooutput', deviceId: 'headset', label: 'Headset', groupId: '' };
  const { connected, data, detectDevices } = setUp({ selectedOutput: speaker });
  connected.length = 0;
  connected.push({ ...present[1]!, deviceId: '' });
  expect(await detectDevices.refreshAndValidateDevices()).toBe(true);
  expect(data.selectedOutput).toEqual(speaker);
  connected.splice(0, 1, ...present);
  expect(await detectDevices.refreshAndValidateDevices()).toBe(false);
});

test.each([
  ['is the chosen one again, though its stand-in was saved', 'desk', 'headset'],
  ['stays silent when another was chosen since', 'other', 'other'],
])('a loudspeaker that is plugged in again %s', async (_, saved, heard) => {
  const speaker = (deviceId: string) =>
    ({ kind: 'audiooutput', deviceId, label: deviceId, groupId: '' }) as MediaDeviceInfo;
  const { connected, data, deviceSettings } = setUp({ selectedOutput: speaker('headset') });
  connected.push(speaker('desk'), speaker('other'));
  await deviceSettings.refresh();
  expect(data.selectedOutput).toMatchObject({ deviceId: 'desk' });
  deviceSettings.save({ selectedOutput: speaker(saved) });
  connected.push(speaker('headset'));
  await deviceSettings.refresh();
  expect(data.selectedOutput).toMatchObject({ deviceId: heard });
});

test('a vanished device is reported, and the first one takes its place', async () => {
  const { data, detectDevices, deviceSettings } = setUp({ selectedCamera: { deviceId: 'gone', label: '' } });
  expect(await detectDevices.refreshAndValidateDevices()).toBe(false);
  const { availableDevices } = await deviceSettings.refresh();
  expect(ids(availableDevices?.videoInputDevices)).toEqual(['cam', 'NOCAMERA']);
  expect(data.selectedCamera).toMatchObject({ deviceId: 'cam' });
  expect(await detectDevices.refreshAndValidateDevices()).toBe(true);
});

test.each([
  [false, 'NOCAMERA', ['Desk camera']],
  [true, 'desk', []],
])(
  'before a call no other camera takes the place of one that is gone (phone: %s)',
  async (isPhone, id, told) => {
    const desk = {
      kind: 'videoinput',
      deviceId: 'desk',
      label: 'Desk camera',
      groupId: '',
    } as MediaDeviceInfo;
    const mic = { deviceId: 'mic', label: 'Microphone' };
    const { connected, data, detectDevices } = setUp(
      { selectedCamera: desk, selectedMicrophone: mic },
      isPhone,
    );
    const gone = await detectDevices.replaceInaccessibleDevices();
    expect(gone.map(({ label }) => label)).toEqual(told);
    expect([data.selectedCamera, data.selectedMicrophone]).toMatchObject([{ deviceId: id }, mic]);
    // Plugged in again, it is the chosen one in the next call.
    connected.push(desk);
    expect(await detectDevices.replaceInaccessibleDevices()).toEqual([]);
    expect(data.selectedCamera).toMatchObject({ deviceId: 'desk' });
  },
);

test('a headset that was missed in a call is the chosen one again after a reload, unless "none" was chosen since', async () => {
  const headset = { kind: 'audioinput', deviceId: 'head', label: 'Headset' } as MediaDeviceInfo;
  const missed = setUp({ selectedMicrophone: headset });
  await missed.detectDevices.replaceInaccessibleDevices();
  const later = setUp(missed.data);
  expect(later.detectDevices.absent('audio')).toEqual(headset);
  later.connected.push(headset);
  await later.detectDevices.replaceInaccessibleDevices();
  expect(later.data.selectedMicrophone).toMatchObject({ deviceId: 'head' });

  const other = setUp(missed.data);
  for (const deviceId of ['mic', 'NOMICROPHONE'])
    other.deviceSettings.save({ selectedMicrophone: { deviceId, label: '' } });
  other.connected.push(headset);
  await other.detectDevices.replaceInaccessibleDevices();
  expect(other.data.selectedMicrophone).toMatchObject({ deviceId: 'NOMICROPHONE' });
});

test('a camera that others chose for this call is missed and comes back in its place, not in that of the own one', async () => {
  const desk = { kind: 'videoinput', deviceId: 'desk', label: 'Desk camera' } as MediaDeviceInfo;
  const own = { deviceId: 'cam', label: 'Camera' };
  const { connected, data, detectDevices } = setUp({ selectedCamera: own, tempSelectedCamera: desk });
  expect(await detectDevices.replaceInaccessibleDevices()).toEqual([desk]);
  expect([data.tempSelectedCamera, data.selectedCamera]).toMatchObject([{ deviceId: 'NOCAMERA' }, own]);
  expect(detectDevices.absent('video')).toEqual(desk);
  connected.push(desk);
  await detectDevices.replaceInaccessibleDevices();
  expect([data.tempSelectedCamera, data.selectedCamera]).toMatchObject([{ deviceId: 'desk' }, own]);
});

test('phones offer the sides of their cameras', async () => {
  const { data, deviceSettings } = setUp({}, true);
  deviceSettings.save({ selectedCamera: { deviceId: 'front', label: '' } });
  expect(data).toMatchObject({ selectedFacingMode: 'user', devicesSaved: true });

  const { availableDevices, facingMode } = await deviceSettings.refresh();
  expect(facingMode).toEqual({ isUsingFacingMode: true });
  expect(ids(availableDevices?.videoInputDevices)).toEqual(['NOCAMERA', 'front', 'back']);
  expect(availableDevices?.selectedCamera).toMatchObject({ deviceId: 'front' });
});

test.each([false, true])('"no camera" keeps the camera closed in a call (phone: %s)', (isPhone) => {
  const { deviceSettings } = setUp({}, isPhone);
  deviceSettings.save({ selectedCamera: { deviceId: 'NOCAMERA', label: '' } });
  expect(deviceSettings.constraints().mediaConstraints?.video).toEqual({
    audio: false,
    video: false,
  });

  deviceSettings.save({ selectedCamera: { deviceId: isPhone ? 'back' : 'cam', label: '' } });
  const { mediaConstraints } = deviceSettings.constraints();
  expect(mediaConstraints?.video?.video).toMatchObject(
    isPhone ? { facingMode: { exact: 'environment' } } : { deviceId: { exact: 'cam' } },
  );
});
