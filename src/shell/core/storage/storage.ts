import type { MediaDeviceEntry } from '../../../protocol/bridge.ts';
import type { FsInformation } from '../../../protocol/calls.ts';
import type { ClientConfig, Versions } from '../../../protocol/connection.ts';
import type { PushInfo } from '../../../protocol/user.ts';
import { preferredLanguage } from '../../../shared/texts/texts.ts';
import { buildProfile, clientVersion, defaultServerAddress, type BuildProfile } from '../buildProfile.ts';
import type { QualityTable, TorchCapability } from '../devices/quality.ts';
import type { PageRecords } from '../start/pageRecords.ts';
import { PREFIX, readSettings } from './storedSettings.ts';

/** A device as the settings keep it; the empty text stands for none. */
export type StoredDevice = { deviceId: string; label: string; id?: string; facing?: string } | '';

/** A sign-out that the server hasn't heard of. */
export interface Farewell {
  token: string;
  hostname: string;
  body: { email?: string; pushInfo?: PushInfo };
}

export interface StoredSettings {
  storageVersionCounter: number;
  appVersion: string;
  devicesSaved: boolean;
  developmentMode: boolean;
  previouslyUsedServiceIds: string[];
  pushInfo: PushInfo | null;
  possibleFacingModes: string[];
  serviceId: string | null;
  servicePassword: string | null;
  serviceToken: string;
  selectedLanguage: string;
  selectedScreen: string;
  selectedScreenName: string;
  selectedCamera: StoredDevice;
  selectedMicrophone: StoredDevice;
  selectedOutput: StoredDevice;
  selectedFacingMode: 'user' | 'environment' | '';
  tempSelectedCamera: StoredDevice;
  tempSelectedMicrophone: StoredDevice;
  /** Chosen devices that are gone, by the choice in which "none" stands for them. */
  absentDevices?: Partial<Record<string, MediaDeviceEntry>>;
  speedTestCompleted: boolean | '';
  credentials: { hostname: string };
  token: string | null;
  theme: 'light' | 'dark';
  features: string[] | null;
  torchConstraints: TorchCapability[];
  versions?: Versions;
  config?: ClientConfig;
  loggedViaSSO?: number;
  /** When this browser left for an identity provider. */
  signOnBegun?: number;
  farewells?: readonly Farewell[];
  previousFeature?: { feature: string; params: Record<string, unknown>; url: string | null; time: number };
  autoUpdatePath?: string;
  /** The copy that an Android phone handed to another app last, which may still be reading it. */
  sharedCopy?: string;
  banner?: boolean;
  cookie?: boolean;
  systemSounds?: boolean;
  qualitySettings?: QualityTable;
}

export interface RuntimeFlags {
  showOfflineDialog: boolean;
  freshStart: boolean;
  speedTestCompleted: boolean;
  appReady: boolean;
  hostnameMissmatch: boolean;
}

/** The one settings service. A field written to `data` is kept on the device at once. */
export interface Storage {
  data: StoredSettings;
  get<K extends keyof StoredSettings>(key: K): StoredSettings[K];
  set<K extends keyof StoredSettings>(key: K, value: StoredSettings[K]): void;
  remove(key: keyof StoredSettings): void;
  getDefaults(): StoredSettings;
  resetDefaults(): void;
  getSelectedCamera(): StoredDevice;
  getSelectedMicrophone(): StoredDevice;
  updatePushInfo(callback?: (changed: PushInfo) => void): void;
  resetPushInfo(): void;
  app: BuildProfile;
  versions: Versions;
  fsConfig: FsInformation;
  states: RuntimeFlags;
  logging: { levels: string[]; disable: boolean };
  platforms: { supported: string[] };
  features: {
    state: { default: { all: string } };
    url: { default: { all: string; vuzix: string } };
    orientationLock: string[];
  };
  socket: { transports: string[] };
}

const LAYOUT = 3;
/** Survive a change of the layout: who this installation is and who is signed in. */
const LASTING = ['token', 'serviceId', 'servicePassword', 'serviceToken', 'pushInfo'] as const;

const withoutTrailingSlash = (address: string) => address.trim().replace(/\/+$/, '');

const defaults = (hostname: string): StoredSettings => ({
  storageVersionCounter: LAYOUT,
  appVersion: '',
  devicesSaved: false,
  developmentMode: false,
  previouslyUsedServiceIds: [],
  pushInfo: null,
  possibleFacingModes: [],
  serviceId: null,
  servicePassword: null,
  serviceToken: '',
  selectedLanguage: preferredLanguage(navigator.languages),
  selectedScreen: '',
  selectedScreenName: '',
  selectedCamera: '',
  selectedMicrophone: '',
  selectedOutput: '',
  selectedFacingMode: '',
  tempSelectedCamera: '',
  tempSelectedMicrophone: '',
  speedTestCompleted: '',
  credentials: { hostname },
  token: null,
  theme: 'light',
  features: [],
  torchConstraints: [],
});

/** The settings as one record whose every written field reaches the device at once. Replace lists and records whole. */
function keptSettings(device: globalThis.Storage, hostname: string): StoredSettings {
  const settings: StoredSettings = new Proxy(readSettings(device) as unknown as StoredSettings, {
    set(target, field: string, value) {
      if (field === 'credentials') value = { ...value, hostname: withoutTrailingSlash(value.hostname) };
      if (value === undefined) return Reflect.deleteProperty(settings, field);
      try {
        device.setItem(PREFIX + field, JSON.stringify(value));
      } catch (error) {
        // A full or forbidden storage costs the next start this setting, not this one.
        console.warn(error);
      }
      return Reflect.set(target, field, value);
    },
    deleteProperty(target, field: string) {
      device.removeItem(PREFIX + field);
      return Reflect.deleteProperty(target, field);
    },
  });

  if ((settings.storageVersionCounter ?? LAYOUT) !== LAYOUT) {
    const lasting = Object.fromEntries(LASTING.map((field) => [field, settings[field]]));
    clear(settings);
    Object.assign(settings, lasting);
  }
  for (const [field, value] of Object.entries(defaults(hostname))) {
    if (!(field in settings)) Reflect.set(settings, field, value);
  }
  // Written once more, because an earlier version kept the address as it was typed.
  settings.credentials = { hostname: settings.credentials?.hostname || hostname };
  return settings;
}

function clear(settings: StoredSettings) {
  for (const field of Object.keys(settings)) Reflect.deleteProperty(settings, field);
}

export function createStorage(
  page: Pick<PageRecords, 'notifications'>,
  device: globalThis.Storage = localStorage,
  hostname = defaultServerAddress,
): Storage {
  const data = keptSettings(device, hostname);

  return {
    data,
    get: (key) => data[key],
    set(key, value) {
      data[key] = value;
    },
    remove(key) {
      Reflect.deleteProperty(data, key);
    },
    getDefaults: () => defaults(hostname),
    resetDefaults: () => clear(data),
    getSelectedCamera: () => data.tempSelectedCamera || data.selectedCamera,
    getSelectedMicrophone: () => data.tempSelectedMicrophone || data.selectedMicrophone,
    updatePushInfo(callback) {
      const { pushToken, pushType } = page.notifications;
      const device = data.token;
      if (!pushToken || !pushType || !device) return;
      const held = data.pushInfo;
      if (held?.pushToken === pushToken && held.pushType === pushType && held.device === device) return;
      data.pushInfo = { pushToken, pushType, device };
      callback?.(data.pushInfo);
    },
    resetPushInfo() {
      data.pushInfo = null;
    },
    app: buildProfile,
    versions: { client: clientVersion, server: {} },
    fsConfig: { userName: '', hostname: '', fsHostName: '', password: '', sipPort: '', sipURL: '' },
    states: {
      showOfflineDialog: true,
      freshStart: true,
      speedTestCompleted: false,
      appReady: false,
      hostnameMissmatch: false,
    },
    logging: {
      levels: [
        'log',
        'info',
        'warn',
        'error',
        'table',
        'dev',
        'custom',
        'socket',
        'connection',
        'application',
      ],
      disable: false,
    },
    platforms: {
      supported: ['chrome-mobile', 'chrome', 'ms-edge-beta', 'ms-edge', 'safari-mobile', 'safari'],
    },
    features: {
      state: { default: { all: 'DASHBOARD' } },
      url: { default: { all: '/', vuzix: 'get-service' } },
      orientationLock: ['DASHBOARD', 'LOGIN'],
    },
    socket: { transports: ['websocket'] },
  };
}
