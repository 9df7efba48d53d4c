import {
  NO_CAMERA_ID,
  NO_MICROPHONE_ID,
  NOT_CONNECTED_ID,
  type AvailableDevices,
  type MediaDeviceEntry,
} from '../../../protocol/bridge.ts';
import type { StoredDevice } from '../storage.ts';

export type DeviceLists = Pick<
  AvailableDevices,
  'videoInputDevices' | 'audioInputDevices' | 'audioOutputDevices'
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

type Found = Pick<MediaDeviceInfo, 'deviceId' | 'groupId' | 'kind' | 'label'>;

export function listDevices(found: readonly Found[], isIOS: boolean): DeviceLists {
  const ofKind = (kind: MediaDeviceKind, word: string) => {
    let unnamed = 0;
    return found
      .filter((device) => device.kind === kind)
      .map(({ deviceId, groupId, label }) => ({
        deviceId,
        id: deviceId,
        groupId,
        kind,
        label: label || `${word} ${++unnamed}`,
      }));
  };
  return {
    videoInputDevices: ofKind('videoinput', 'Camera'),
    audioInputDevices: ofKind('audioinput', 'Audio'),
    audioOutputDevices: isIOS ? iPhoneOutputs : ofKind('audiooutput', 'Output'),
  };
}

/** Before the user allows camera and microphone, browsers hide the ids: such a choice means "any". */
export const isChosen = (choice: StoredDevice) => choice !== '' && choice.deviceId !== '';

/** The stored choice as it is now: with its present name, or empty when the device is gone. */
export function present(choice: StoredDevice, devices: readonly MediaDeviceEntry[]): StoredDevice {
  if (choice === '' || !choice.deviceId) return '';
  if (choice.deviceId === NO_CAMERA.deviceId || choice.deviceId === NO_MICROPHONE.deviceId) return choice;
  const areHidden = devices.length > 0 && devices.every((device) => !device.deviceId);
  if (areHidden) return choice;
  return devices.find((device) => device.deviceId === choice.deviceId) ?? '';
}
