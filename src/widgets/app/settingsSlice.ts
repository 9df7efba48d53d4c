import type { AvailableDevices, CommunicationData, MediaConstraintsUpdate } from '../../protocol/bridge.ts';
import type { FsInformation } from '../../protocol/calls.ts';
import type { FileConfig } from '../../protocol/files.ts';
import { slice } from './slice.ts';

export interface MediaPreferences {
  isAudioMuted: boolean;
  isVideoMuted: boolean;
}

type Given = NonNullable<MediaConstraintsUpdate['mediaConstraints']>;

export interface Settings {
  /** What the sessions capture with; `initialized` once the shell has sent it. */
  mediaConstraints: Required<Pick<Given, 'audio' | 'video'>> & Pick<Given, 'sink'> & { initialized: boolean };
  /** Counts the updates of the media constraints. */
  version?: number;
  availableDevices: Partial<AvailableDevices>;
  facingMode: { isUsingFacingMode?: boolean };
  qualityConstraints: Record<string, unknown>;
  connectionQuality: string;
  mediaCodecs: { audio: string[]; video: string[] };
  /** How the user enters the next call. */
  mediaPreferences: MediaPreferences;
  deviceCapabilities: { canUseFlashlight: boolean };
  /** Whether `fsInformation` belongs to the current call. */
  isFsInformationValid: boolean;
  fsInformation: FsInformation | null;
  mediaStream: MediaStream | null;
  token: string | null;
  host: string | null;
  serviceToken: string | null;
  serviceID: string | null;
  servicePassword: string | null;
  appName: string | null;
  /** Set when the language's texts are there. */
  language: string | null;
  fileConfig: FileConfig | null;
  remoteService: Record<string, unknown> | null;
  recording: Record<string, unknown> | null;
  monitoring: Record<string, unknown> | null;
  theme: CommunicationData['theme'];
}

const MEDIA_PREFERENCES: MediaPreferences = { isAudioMuted: false, isVideoMuted: true };
const CODECS = { audio: ['OPUS'], video: ['VP8', 'VP9', 'H264'] };

export const initialSettings: Settings = {
  mediaConstraints: {
    initialized: false,
    audio: { audio: true, video: false },
    video: { audio: false, video: true },
  },
  availableDevices: {},
  facingMode: {},
  qualityConstraints: {},
  connectionQuality: '',
  mediaCodecs: { audio: [], video: [] },
  mediaPreferences: MEDIA_PREFERENCES,
  deviceCapabilities: { canUseFlashlight: false },
  isFsInformationValid: false,
  fsInformation: null,
  mediaStream: null,
  token: null,
  host: null,
  serviceToken: null,
  serviceID: null,
  servicePassword: null,
  appName: null,
  language: null,
  fileConfig: null,
  remoteService: null,
  recording: null,
  monitoring: null,
  theme: 'light',
};

const overlay = (state: Settings, payload: Partial<Settings>): Settings => ({ ...state, ...payload });

const without = (codecs: string[], excluded: string[] = []) =>
  codecs.filter((codec) => !excluded.includes(codec));

export const settings = slice(initialSettings, {
  'SETTINGS/SETTINGS_MEDIA_CONSTRAINTS': (state, update: MediaConstraintsUpdate) => ({
    ...state,
    mediaConstraints: {
      ...state.mediaConstraints,
      ...update.mediaConstraints,
      // The lobby asks for the devices alone.
      initialized: state.mediaConstraints.initialized || Boolean(update.mediaConstraints),
    },
    availableDevices: update.availableDevices || state.availableDevices,
    connectionQuality: update.connectionQuality || state.connectionQuality,
    facingMode: update.facingMode || state.facingMode,
    qualityConstraints: update.qualityConstraints || state.qualityConstraints,
    version: (state.version ?? 0) + 1,
  }),
  'SETTINGS/SETTINGS_MEDIA_CODECS': (state, excluded: { audio?: string[]; video?: string[] }) => ({
    ...state,
    mediaCodecs: {
      audio: without(CODECS.audio, excluded.audio),
      video: without(CODECS.video, excluded.video),
    },
  }),
  'SETTINGS/SETTINGS_MEDIA_PREFERENCES': (state, preferences: Partial<MediaPreferences>) => ({
    ...state,
    mediaPreferences: { ...state.mediaPreferences, ...preferences },
  }),
  'SETTINGS/SETTINGS_RESET_MEDIA_PREFERENCES': (state) => ({ ...state, mediaPreferences: MEDIA_PREFERENCES }),
  'SETTINGS/SETTINGS_DEVICE_CAPABILITIES': (
    state,
    capabilities: Partial<Settings['deviceCapabilities']>,
  ) => ({
    ...state,
    deviceCapabilities: { ...state.deviceCapabilities, ...capabilities },
  }),
  'SETTINGS/SETTINGS_MEDIA_STREAM': (state, { stream }) => ({ ...state, mediaStream: stream }),
  'SETTINGS/SETTINGS_FS_INFORMATION': (state, { fsInformation }) => ({
    ...state,
    fsInformation,
    isFsInformationValid: true,
  }),
  'SETTINGS/INVALIDATE_MEDIA_SERVER_INFORMATION': (state) => ({ ...state, isFsInformationValid: false }),
  'SETTINGS/CHANGE_SELECTED_DEVICES': (state, devices: Partial<AvailableDevices>) => ({
    ...state,
    availableDevices: {
      ...state.availableDevices,
      selectedCamera: devices.selectedCamera,
      selectedMicrophone: devices.selectedMicrophone,
      selectedOutput: devices.selectedOutput,
    },
  }),
  'SETTINGS/SETTINGS_TOKEN': overlay,
  'SETTINGS/SETTINGS_HOST': overlay,
  'SETTINGS/SETTINGS_SERVICE_TOKEN': overlay,
  'SETTINGS/SETTINGS_SERVICE_ID': overlay,
  'SETTINGS/SETTINGS_SERVICE_PASSWORD': overlay,
  'SETTINGS/SETTINGS_SERVICE_APPNAME': overlay,
  'SETTINGS/SETTINGS_SERVICE_REMOTE_SERVICE': overlay,
  'SETTINGS/SETTINGS_SERVICE_RECORDING': overlay,
  'SETTINGS/SETTINGS_SERVICE_MONITORING': overlay,
  'SETTINGS/SETTINGS_LANGUAGE': overlay,
  'SETTINGS/SETTINGS_FILE_CONFIG': overlay,
  'SETTINGS/SETTINGS_THEME': overlay,
});
