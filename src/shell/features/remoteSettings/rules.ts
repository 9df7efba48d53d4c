import type { AvailableDevices, MediaDeviceEntry } from '../../../protocol/bridge.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';

export type DeviceKind = 'camera' | 'microphone';

export const BOTH_KINDS: DeviceKind[] = ['camera', 'microphone'];

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const kindsOf = (value: unknown) => BOTH_KINDS.filter((kind) => listOf(value).includes(kind));

export const covers = (held: DeviceKind[] | undefined, wanted: DeviceKind[]) =>
  held !== undefined && wanted.every((kind) => held.includes(kind));

function readDevice(value: unknown): MediaDeviceEntry | undefined {
  const { deviceId, label } = fieldsOf(value);
  return typeof deviceId === 'string'
    ? { deviceId, label: typeof label === 'string' ? label : '' }
    : undefined;
}

/** What another member says is chosen, without whatever is malformed. */
export function readChoice(value: unknown) {
  const { isUsingFacingMode, selectedCamera, selectedFacingMode, selectedMicrophone, selectedOutput } =
    fieldsOf(value);
  return {
    isUsingFacingMode: isUsingFacingMode === true,
    selectedCamera: readDevice(selectedCamera),
    selectedFacingMode: typeof selectedFacingMode === 'string' ? selectedFacingMode : undefined,
    selectedMicrophone: readDevice(selectedMicrophone),
    selectedOutput: readDevice(selectedOutput),
  };
}

export function readDevices(value: unknown): AvailableDevices {
  const entries = (list: keyof AvailableDevices) =>
    listOf(fieldsOf(value)[list]).flatMap((one) => readDevice(one) ?? []);
  return {
    ...readChoice(value),
    videoInputDevices: entries('videoInputDevices'),
    audioInputDevices: entries('audioInputDevices'),
    audioOutputDevices: entries('audioOutputDevices'),
  };
}
