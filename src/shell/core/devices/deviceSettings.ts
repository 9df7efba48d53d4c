import type {
  AvailableDevices,
  MediaDeviceEntry,
  MediaConstraintsUpdate,
  SelectedDevices,
} from '../../../protocol/bridge.ts';
import type { Storage } from '../storage/storage.ts';
import type { Texts } from '../texts/texts.ts';
import type { DetectDevices } from './detectDevices.ts';
import { NO_CAMERA, NO_MICROPHONE, NOT_CONNECTED } from './devices.ts';
import type { FacingMode } from './facingMode.ts';
import type { SessionConfigurator } from './sessionConfigurator.ts';
import type { QOSProvider } from './speedTest.ts';

/** The devices as the widgets app sees and changes them. */
export interface DeviceSettings {
  /** Answers `settings:refreshDevices`: the content of `settings:media-constraints`. */
  refresh(): Promise<MediaConstraintsUpdate & { availableDevices: AvailableDevices }>;
  /** Takes the content of `settings:saveDevices`. */
  save(choice?: SelectedDevices): void;
  /** What the conference screen captures with: the content of `settings:media-constraints`. */
  constraints(): Required<Omit<MediaConstraintsUpdate, 'availableDevices' | 'facingMode'>>;
  /** The devices that are there now and those in use, for the conference screen and for other members. */
  deviceList(): Promise<AvailableDevices>;
}

const FRONT = 'front';
const BACK = 'back';

export function createDeviceSettings({
  storage,
  texts,
  detectDevices,
  facingMode,
  qosProvider,
  sessionConfigurator,
}: {
  storage: Pick<Storage, 'data' | 'getSelectedCamera' | 'getSelectedMicrophone'>;
  texts: Pick<Texts, 't'>;
  detectDevices: Pick<DetectDevices, 'refreshDevices'>;
  facingMode: Pick<FacingMode, 'isUsingFacingMode' | 'isFrontFacing' | 'setFacingMode'>;
  qosProvider: Pick<QOSProvider, 'getConnectionType' | 'qualitySettings'>;
  sessionConfigurator: SessionConfigurator;
}): DeviceSettings {
  const { data } = storage;

  const named = (device: MediaDeviceEntry): MediaDeviceEntry => {
    if (device.deviceId === NO_CAMERA.deviceId) {
      return { ...device, label: texts.t('dialog.selectCamera.option.noCamera') };
    }
    if (device.deviceId === NO_MICROPHONE.deviceId) {
      return { ...device, label: texts.t('dialog.selectCamera.option.noMicrophone') };
    }
    return device;
  };

  /** Phones and tablets offer the sides that their cameras look to. */
  const sides = (): MediaDeviceEntry[] => [
    ...(data.possibleFacingModes.includes('user')
      ? [{ deviceId: FRONT, label: texts.t('services.facingmode.frontfacing') }]
      : []),
    ...(data.possibleFacingModes.includes('environment')
      ? [{ deviceId: BACK, label: texts.t('services.facingmode.backfacing') }]
      : []),
  ];

  async function namedLists() {
    const lists = await detectDevices.refreshDevices();
    return {
      ...lists,
      videoInputDevices: lists.videoInputDevices.map(named),
      audioInputDevices: lists.audioInputDevices.map(named),
      selectedMicrophone: named(storage.getSelectedMicrophone() || NO_MICROPHONE),
      selectedOutput: data.selectedOutput,
    };
  }

  async function availableDevices(): Promise<AvailableDevices> {
    const lists = await namedLists();
    const camera = storage.getSelectedCamera() || NO_CAMERA;
    const shown = {
      ...lists,
      selectedCamera: named(camera),
      isUsingFacingMode: facingMode.isUsingFacingMode(),
    };
    if (!shown.isUsingFacingMode) return shown;

    const current = facingMode.isFrontFacing() ? FRONT : BACK;
    const cameras = [named(NO_CAMERA), ...sides()];
    return {
      ...shown,
      videoInputDevices: cameras,
      selectedCamera:
        camera.deviceId === NO_CAMERA.deviceId
          ? cameras[0]
          : cameras.find((side) => side.deviceId === current),
      possibleFacingModes: data.possibleFacingModes,
      selectedFacingMode: data.selectedFacingMode,
    };
  }

  const constraints = () => ({
    mediaConstraints: {
      audio: sessionConfigurator.createSessionConfiguration('audio').media,
      video: sessionConfigurator.createSessionConfiguration('video').media,
      sink: data.selectedOutput,
    },
    connectionQuality: qosProvider.getConnectionType(),
    qualityConstraints: data.qualitySettings ?? qosProvider.qualitySettings,
  });

  return {
    async refresh() {
      const devices = await availableDevices();
      return {
        availableDevices: devices,
        facingMode: { isUsingFacingMode: facingMode.isUsingFacingMode() },
      };
    },

    save(choice) {
      if (!choice) return;
      const { selectedCamera, selectedMicrophone, selectedOutput } = choice;
      // When the person saves "none" while their device is missing, they haven't chosen "none": the device stays
      // remembered.
      const forgetAbsent = (place: keyof SelectedDevices) => {
        data.absentDevices = { ...data.absentDevices, [place]: undefined };
      };
      if (selectedCamera) {
        const { deviceId } = selectedCamera;
        if (deviceId !== NO_CAMERA.deviceId) forgetAbsent('selectedCamera');
        if (deviceId === FRONT || deviceId === BACK) {
          facingMode.setFacingMode(deviceId === FRONT ? 'user' : 'environment');
          // Any side takes back an earlier "no camera".
          if (data.selectedCamera && data.selectedCamera.deviceId === NO_CAMERA.deviceId)
            data.selectedCamera = '';
        } else {
          data.selectedCamera = selectedCamera;
        }
        data.tempSelectedCamera = '';
      }
      if (selectedMicrophone) {
        if (selectedMicrophone.deviceId !== NO_MICROPHONE.deviceId) forgetAbsent('selectedMicrophone');
        data.selectedMicrophone = selectedMicrophone;
        data.tempSelectedMicrophone = '';
      }
      if (selectedOutput) {
        // Nor has a person chosen the loudspeaker that stands in for a missing one.
        const current = data.selectedOutput;
        if (!current || current.deviceId !== selectedOutput.deviceId) forgetAbsent('selectedOutput');
        data.selectedOutput = selectedOutput;
      }
      data.devicesSaved = true;
    },

    constraints,
    async deviceList() {
      const lists = await namedLists();
      const isUsingFacingMode = facingMode.isUsingFacingMode();
      const camera = named(storage.getSelectedCamera() || NO_CAMERA);
      const hasNone = data.selectedCamera && camera.deviceId === NO_CAMERA.deviceId;
      return {
        ...lists,
        audioInputDevices: [...lists.audioInputDevices, NOT_CONNECTED],
        isUsingFacingMode,
        ...(isUsingFacingMode
          ? {
              possibleFacingModes: data.possibleFacingModes,
              selectedFacingMode: facingMode.isFrontFacing() ? 'user' : 'environment',
              ...(hasNone && { selectedCamera: camera }),
            }
          : { selectedCamera: camera }),
      };
    },
  };
}
