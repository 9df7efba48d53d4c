import { NO_CAMERA_ID, type MediaDeviceEntry } from '../../../../protocol/bridge.ts';
import type { SentAction } from '../../../../protocol/conference.ts';
import type { TextTable } from '../../../app/translations.ts';
import type { RemoteAccess } from '../conferenceSlice.ts';

export const QUALITIES = ['GPRS', 'EDGE', 'UMTS', 'HSDPA', 'LTE', 'BEST'];

/**
 * The ids of the chosen devices and quality. A camera may also have its facing mode here. Empty while nothing is known.
 */
export type RemoteChoices = Record<'camera' | 'microphone' | 'quality', string>;

export interface DeviceOption {
  value: string;
  text: string;
}

/** All these values come from the other member's client, which may send anything. */
const asText = (value: unknown) => (typeof value === 'string' ? value : '');

const idOf = (device?: MediaDeviceEntry | '') => asText(device && device.deviceId);

const deviceOption = (device: MediaDeviceEntry): DeviceOption => ({
  value: idOf(device),
  text: asText(device.label),
});

/** Whether the member has chosen to use no camera. A phone can do that, too. */
const hasNoCamera = ({ selectedVideo }: RemoteAccess) => idOf(selectedVideo) === NO_CAMERA_ID;

export const choicesInUse = (known: RemoteAccess): RemoteChoices => ({
  camera:
    known.isUsingFacingMode && !hasNoCamera(known)
      ? asText(known.selectedFacingMode)
      : idOf(known.selectedVideo),
  microphone: idOf(known.selectedAudio),
  quality: asText(known.connectionQuality),
});

export function camerasOf(known: RemoteAccess, t: TextTable): DeviceOption[] {
  const { isUsingFacingMode, possibleFacingModes, selectedVideo, video = [] } = known;
  if (!isUsingFacingMode) return video.map(deviceOption);
  const sides = (Array.isArray(possibleFacingModes) ? possibleFacingModes : []).map((mode) => ({
    value: asText(mode),
    text: t(`conference.participants.dialog.quality.${mode === 'user' ? 'front' : 'back'}-camera`),
  }));
  return selectedVideo && hasNoCamera(known) ? [deviceOption(selectedVideo), ...sides] : sides;
}

/**
 * The microphones that may be chosen for another member. Nobody can switch off the sound that they hear, so of the two
 * pseudo devices only "no microphone" is offered.
 */
export const microphonesOf = ({ audio = [] }: RemoteAccess): DeviceOption[] =>
  audio
    .filter(
      ({ kind, deviceId }) =>
        deviceId === 'NOMICROPHONE' || (kind === 'audioinput' && deviceId !== 'NOTCONNECTED'),
    )
    .map(deviceOption);

/** The actions that take the member from what they use to what was chosen. */
export function changesFor(
  known: RemoteAccess,
  chosen: RemoteChoices,
  destination: string,
  t: TextTable,
): SentAction[] {
  const inUse = choicesInUse(known);
  const devices = [
    { content: 'microphone', type: 'audio', options: microphonesOf(known) },
    { content: 'camera', type: 'video', options: camerasOf(known, t) },
  ] as const;
  const changes = devices
    .filter(({ content }) => chosen[content] !== inUse[content])
    .map(({ content, type, options }): SentAction => {
      const deviceId = chosen[content];
      const label = options.find(({ value }) => value === deviceId)?.text ?? '';
      return { name: 'change_device', params: { type, content, deviceId, label }, destination };
    });
  if (chosen.quality === inUse.quality) return changes;
  return [...changes, { name: 'change_quality', params: { qualityType: chosen.quality }, destination }];
}
