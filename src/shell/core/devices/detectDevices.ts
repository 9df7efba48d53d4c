import type { MediaDeviceEntry } from '../../../protocol/bridge.ts';
import type { MediaType } from '../../../protocol/conference.ts';
import type { Platform } from '../platform.ts';
import type { Logger } from '../reports/logger.ts';
import type { Storage, StoredDevice } from '../storage/storage.ts';
import {
  areHidden,
  isChosen,
  listDevices,
  NO_CAMERA,
  NO_MICROPHONE,
  present,
  type DeviceLists,
  type FoundDevice,
} from './devices.ts';

export interface DetectDevices {
  /** Drops stored choices whose device is gone; false when there was one. */
  refreshAndValidateDevices(): Promise<boolean>;
  /** What can be chosen, "no camera" and "no microphone" included. Fills empty choices. */
  refreshDevices(): Promise<DeviceLists>;
  /**
   * Before and in a call: a chosen camera or microphone that is gone gives way to none, not to the next one, which may
   * show a face. Returns those that are gone, and takes back one that is there again. Phones route their devices
   * themselves.
   */
  replaceInaccessibleDevices(): Promise<MediaDeviceEntry[]>;
  /** The chosen device that is gone. */
  absent(type: MediaType): MediaDeviceEntry | undefined;
}

/** Where the choices stand: that of this call comes before the saved one. */
const PLACES = {
  video: { own: 'selectedCamera', ofCall: 'tempSelectedCamera', none: NO_CAMERA },
  audio: { own: 'selectedMicrophone', ofCall: 'tempSelectedMicrophone', none: NO_MICROPHONE },
} as const;

const CHOICES = {
  selectedCamera: 'videoInputDevices',
  selectedMicrophone: 'audioInputDevices',
  selectedOutput: 'audioOutputDevices',
} as const;
const choices = Object.entries(CHOICES) as [keyof typeof CHOICES, keyof DeviceLists][];

/** How web views listed devices before they had `mediaDevices`; without it there are none. */
function olderSources() {
  const page: {
    MediaStreamTrack?: { name: string; getSources?(take: (found: FoundDevice[]) => void): void };
  } = globalThis;
  return new Promise<FoundDevice[]>((resolve) => {
    if (page.MediaStreamTrack?.getSources) page.MediaStreamTrack.getSources(resolve);
    else resolve([]);
  });
}

export function createDetectDevices(
  {
    storage: { data },
    platform,
    logger,
  }: {
    storage: Pick<Storage, 'data'>;
    platform: Pick<Platform, 'iOS' | 'android' | 'androidApp'>;
    logger: Pick<Logger, 'warn'>;
  },
  // Browsers offer no media devices to pages that are neither https nor on this machine.
  media: Pick<MediaDevices, 'enumerateDevices'> | undefined = navigator.mediaDevices,
): DetectDevices {
  async function list() {
    if (!media && !('MediaStreamTrack' in globalThis))
      logger.warn(
        'Neither navigator.mediaDevices.enumerateDevices NOR MediaStreamTrack.getSources are available.',
      );
    return listDevices(await (media ? media.enumerateDevices() : olderSources()), platform);
  }
  const absentAt = (place: string) => data.absentDevices?.[place];
  function miss(place: string, device?: MediaDeviceEntry) {
    if (absentAt(place) !== device) data.absentDevices = { ...data.absentDevices, [place]: device };
  }
  const placeOf = (type: MediaType) => PLACES[type][data[PLACES[type].ofCall] ? 'ofCall' : 'own'];

  /** Another loudspeaker stands in for the chosen one only until that is there again. */
  function chosenOutput(outputs: MediaDeviceEntry[]): StoredDevice {
    const chosen = absentAt('selectedOutput') ?? data.selectedOutput;
    const found = present(chosen, outputs);
    miss('selectedOutput', chosen && chosen.deviceId && !found ? chosen : undefined);
    return found;
  }

  /** True when no chosen device is gone. */
  function refreshChoices(lists: DeviceLists): boolean {
    let areValid = true;
    for (const [choice, devices] of choices) {
      // Safari lists no loudspeakers until the microphone is allowed.
      if (choice === 'selectedOutput' && areHidden(lists.audioInputDevices)) continue;
      const now = present(data[choice], lists[devices]);
      if (isChosen(data[choice]) && !now) areValid = false;
      data[choice] = (choice === 'selectedOutput' && chosenOutput(lists[devices])) || now;
    }
    // A device of this call that was unplugged gives way to the saved one.
    data.tempSelectedCamera = present(data.tempSelectedCamera, lists.videoInputDevices);
    data.tempSelectedMicrophone = present(data.tempSelectedMicrophone, lists.audioInputDevices);
    return areValid;
  }

  return {
    refreshAndValidateDevices: async () => refreshChoices(await list()),
    async replaceInaccessibleDevices() {
      if (platform.iOS || platform.android) return [];
      const lists = await list();
      return (['video', 'audio'] as const).flatMap((type) => {
        const { own, ofCall, none } = PLACES[type];
        const place = placeOf(type);
        const devices = lists[CHOICES[own]];
        const chosen = data[place];
        const former = absentAt(place);
        // The choice for a call is over with the call.
        if (place === own) miss(ofCall);
        if (former && chosen && chosen.deviceId === none.deviceId) {
          const found = present(former, devices);
          if (found) {
            data[place] = found;
            miss(place);
          }
          return [];
        }
        miss(place);
        if (!chosen || !isChosen(chosen) || present(chosen, devices)) return [];
        miss(place, chosen);
        data[place] = none;
        return [chosen];
      });
    },
    absent: (type) => absentAt(placeOf(type)),
    async refreshDevices() {
      const lists = await list();
      refreshChoices(lists);
      for (const [choice, devices] of choices) data[choice] ||= lists[devices][0] ?? '';
      return {
        ...lists,
        videoInputDevices: [...lists.videoInputDevices, NO_CAMERA],
        audioInputDevices: [...lists.audioInputDevices, NO_MICROPHONE],
      };
    },
  };
}
