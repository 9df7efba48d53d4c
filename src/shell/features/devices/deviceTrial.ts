import { openDevices, stop, type OpenedDevices, type Wanted } from '../../../media/openDevices.ts';
import type { AvailableDevices, MediaDeviceEntry } from '../../../protocol/bridge.ts';
import { state, type Readable } from '../../../shared/state.ts';
import type { DeviceSettings } from '../../core/devices/deviceSettings.ts';
import type { Platform } from '../../core/platform.ts';
import type { Logger } from '../../core/reports/logger.ts';

interface Needs {
  deviceSettings: Pick<DeviceSettings, 'refresh' | 'save'>;
  logger: Pick<Logger, 'error'>;
  platform: Pick<Platform, 'iOS'>;
}

interface TrialState extends Wanted {
  output: string;
  devices: AvailableDevices | null;
  /** Null while the devices open or the browser asks the user. */
  opened: OpenedDevices | null;
}

export type DeviceChanges = Record<'cameraChanged' | 'microphoneChanged' | 'outputChanged', boolean>;

interface DeviceTrial {
  state: Readable<TrialState>;
  choose(choice: Partial<Wanted & { output: string }>): void;
  tryAgain(): void;
  save(): DeviceChanges;
  start(): void;
  /** Lets go of camera and microphone. */
  end(): void;
}

/** With nothing to choose but "none", any device that gets connected will do. */
const choiceOf = (devices: MediaDeviceEntry[] = [], selected: MediaDeviceEntry | '' | undefined) =>
  devices.length > 1 && selected ? selected.deviceId : '';

const find = (entries: MediaDeviceEntry[] = [], id: string) =>
  entries.find(({ deviceId }) => deviceId === id);

/** Which one the browser took when any would do. */
const idInUse = ({ stream }: OpenedDevices, kind: 'audio' | 'video') =>
  stream
    ?.getTracks()
    .find((track) => track.kind === kind)
    ?.getSettings().deviceId ?? '';

/** Opens the chosen devices, so that a person sees the camera and reads what is blocked. */
export function createDeviceTrial(
  { deviceSettings, logger, platform }: Needs,
  media?: Pick<MediaDevices, 'getUserMedia'>,
): DeviceTrial {
  const trial = state<TrialState>({ camera: '', microphone: '', output: '', devices: null, opened: null });
  const update = (change: Partial<TrialState>) => trial.set({ ...trial.get(), ...change });
  let before = trial.get();
  let life = new AbortController();

  function end() {
    life.abort();
    stop(trial.get().opened?.stream ?? null);
  }

  async function list() {
    try {
      return (await deviceSettings.refresh()).availableDevices;
    } catch (error) {
      logger.error('Media-Devices: Could not refresh devices.', error);
      return null;
    }
  }

  async function open() {
    // An iPhone silences the camera and microphone of a running call when they are opened a second time.
    if (platform.iOS) return;
    end();
    life = new AbortController();
    const { signal } = life;
    update({ opened: null });
    const { camera, microphone } = trial.get();
    const opened = await openDevices({ camera, microphone }, signal, media);
    if (signal.aborted) return;
    update({
      opened,
      camera: camera || idInUse(opened, 'video'),
      microphone: microphone || idInUse(opened, 'audio'),
    });
    // Only now does the browser tell the devices' names.
    update({ devices: await list() });
  }

  async function start() {
    life = new AbortController();
    const { signal } = life;
    const devices = await list();
    if (signal.aborted) return;
    // An iPhone offers no microphone to choose: a "none" that came from afar would stay for good.
    const microphone = platform.iOS ? devices?.audioInputDevices?.[0] : devices?.selectedMicrophone;
    update({
      devices,
      camera: choiceOf(devices?.videoInputDevices, devices?.selectedCamera),
      microphone: choiceOf(devices?.audioInputDevices, microphone),
      output: devices?.selectedOutput ? devices.selectedOutput.deviceId : '',
    });
    before = trial.get();
    await open();
  }

  /** A chosen device that was unplugged meanwhile gives way to any. */
  async function tryAgain() {
    const { signal } = life;
    const devices = await list();
    if (signal.aborted) return;
    const { camera, microphone } = trial.get();
    update({
      devices,
      camera: find(devices?.videoInputDevices, camera) ? camera : '',
      microphone: find(devices?.audioInputDevices, microphone) ? microphone : '',
    });
    await open();
  }

  return {
    state: trial,
    start: () => void start(),
    end,
    tryAgain: () => void tryAgain(),
    choose(choice) {
      update(choice);
      if (choice.output === undefined) void open();
    },
    save() {
      const { devices, camera, microphone, output } = trial.get();
      deviceSettings.save({
        selectedCamera: find(devices?.videoInputDevices, camera),
        selectedMicrophone: find(devices?.audioInputDevices, microphone),
        selectedOutput: find(devices?.audioOutputDevices, output),
      });
      return {
        cameraChanged: camera !== before.camera,
        microphoneChanged: microphone !== before.microphone,
        outputChanged: output !== before.output,
      };
    },
  };
}
