import {
  NO_CAMERA_ID,
  NO_MICROPHONE_ID,
  NOT_CONNECTED_ID,
  type AvailableDevices,
  type MediaDeviceEntry,
} from '../../../protocol/bridge.ts';
import type { Platform } from '../platform.ts';
import type { StoredDevice } from '../storage/storage.ts';
import { isFacing } from './facingMode.ts';

export type DeviceLists = Required<
  Pick<AvailableDevices, Extract<keyof AvailableDevices, `${string}Devices`>>
>;

/** The choice to use none. */
export const NO_CAMERA: MediaDeviceEntry = { deviceId: NO_CAMERA_ID, label: 'No Camera' };
export const NO_MICROPHONE: MediaDeviceEntry = { deviceId: NO_MICROPHONE_ID, label: 'No Microphone' };
export const NOT_CONNECTED: MediaDeviceEntry = {
  deviceId: NOT_CONNECTED_ID,
  label: 'Disconnected from Audio-Session',
};

/** iPhones route sound themselves and name no outputs. */
const iPhoneOutputs: MediaDeviceEntry[] = [
  { deviceId: 'speaker', id: 'speaker', label: 'Speaker' },
  { deviceId: 'default', id: 'default', label: 'Default' },
];

/** The phone apps' media plugins and older web views know an `id` and a `facing`, and shorter kinds. */
export type FoundDevice = Partial<MediaDeviceEntry> & { kind: string };

const OLDER_KINDS: Record<string, string> = { audio: 'audioinput', video: 'videoinput' };
const KIND_NAMES: Record<string, string> = {
  videoinput: 'Camera',
  audioinput: 'Audio',
  audiooutput: 'Output',
};
const SIDE_NAMES: Record<string, string> = { environment: 'Back camera', user: 'Front camera' };

export function listDevices(
  found: readonly FoundDevice[],
  platform: Pick<Platform, 'iOS' | 'androidApp'>,
): DeviceLists {
  const all: MediaDeviceEntry[] = [];
  const unnamed: Record<string, number> = {};
  for (const device of found) {
    const { id, groupId, facing } = device;
    // In the Android app different devices may share an id.
    if (id && !platform.androidApp && all.some((taken) => taken.id === id)) continue;
    const deviceId = device.deviceId || id || '';
    const kind = OLDER_KINDS[device.kind] ?? device.kind;
    const numbered = () => `${KIND_NAMES[kind]} ${(unnamed[kind] = (unnamed[kind] ?? 0) + 1)}`;
    const label = device.label || (facing ? (SIDE_NAMES[facing] ?? '') : numbered());
    all.push({ deviceId, id: id || deviceId, groupId, kind, label, ...(facing && { facing }) });
  }
  const ofKind = (word: string) => all.filter(({ kind }) => kind?.includes(word));
  return {
    allMediaDevices: all,
    allVideoDevices: ofKind('video'),
    allAudioDevices: ofKind('audio'),
    videoInputDevices: ofKind('videoinput'),
    audioInputDevices: ofKind('audioinput'),
    audioOutputDevices: platform.iOS ? iPhoneOutputs : ofKind('audiooutput'),
  };
}

/** Before the user allows camera and microphone, browsers hide the ids. */
export const areHidden = (devices: readonly MediaDeviceEntry[]) =>
  devices.length > 0 && devices.every((device) => !device.deviceId);

/** A choice that was made while the ids were hidden means "any". */
export const isChosen = (choice: StoredDevice) => choice !== '' && choice.deviceId !== '';

/** The stored choice as it is now: with its present name, or empty when the device is gone. */
export function present(choice: StoredDevice, devices: readonly MediaDeviceEntry[]): StoredDevice {
  if (choice === '' || !choice.deviceId) return '';
  // Neither a side of a phone nor "none" is a device.
  const isListed = ![NO_CAMERA.deviceId, NO_MICROPHONE.deviceId].includes(choice.deviceId);
  if (!isListed || isFacing(choice.deviceId)) return choice;
  if (areHidden(devices)) return choice;
  return devices.find((device) => device.deviceId === choice.deviceId) ?? '';
}
