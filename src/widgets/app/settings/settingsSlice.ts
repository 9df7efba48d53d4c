/*
 * Holds the widgets' settings and the reducers that change them. State starts from
 * `initialSettings`, and each reducer returns a new object, so a reader can tell a change by
 * comparing references. Updates of media constraints, preferences and device capabilities are
 * merged into what is there, while the codec lists are worked out anew from the full list. Fields
 * such as the token or the host are simply set through `sets`. Of all this, only the media
 * preferences are named as saved.
 */
import type {
  AvailableDevices,
  CommunicationData,
  MediaConstraintsUpdate,
  MediaPreferences,
} from '../../../protocol/bridge.ts';
import type { FsInformation } from '../../../protocol/calls.ts';
import type { RemoteServiceConfig } from '../../../protocol/connection.ts';
import type { FileConfig } from '../../../protocol/files.ts';
import type { RecordingConfig } from '../../../protocol/recordings.ts';
import { CODECS } from '../../../shared/rules/codecs.ts';
import { sets, slice } from '../store/slice.ts';

/**
 * The constraints part of an update without its undefined case, so that `Settings` can pick fields
 * from it.
 */
type Given = NonNullable<MediaConstraintsUpdate['mediaConstraints']>;

/**
 * A field that may be null has not been brought by the shell yet, or, like the token at sign-out,
 * has been cleared. Readers have to allow for both.
 */
export interface Settings {
  /** What the sessions capture with; `initialized` once the shell has sent it. */
  mediaConstraints: Required<Pick<Given, 'audio' | 'video'>> & Pick<Given, 'sink'> & { initialized: boolean };
  /** Counts the updates of the media constraints. */
  version?: number;
  /**
   * Empty until the first update. It holds the selected devices too, which can also change without
   * the shell.
   */
  availableDevices: Partial<AvailableDevices>;
  facingMode: { isUsingFacingMode?: boolean };
  qualityConstraints: Record<string, unknown>;
  /**
   * Empty means not known yet. An update with an empty value keeps the earlier one.
   */
  connectionQuality: string;
  /**
   * The codecs left after the exclusions. Both lists are empty until the shell has sent its
   * message, which is not the same as everything being excluded.
   */
  mediaCodecs: { audio: string[]; video: string[] };
  /** How the user enters the next call. */
  mediaPreferences: MediaPreferences;
  deviceCapabilities: { canUseFlashlight: boolean };
  /** Whether `fsInformation` belongs to the current call. */
  isFsInformationValid: boolean;
  /**
   * Stays filled after an invalidation, so check `isFsInformationValid` before relying on it.
   */
  fsInformation: FsInformation | null;
  /**
   * A live browser object held by reference, so it cannot be written to storage as JSON.
   */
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
  remoteService: RemoteServiceConfig | null;
  recording: RecordingConfig | null;
  monitoring: Record<string, unknown> | null;
  theme: CommunicationData['theme'];
}

/**
 * The microphone is on and the camera off. The initial state and the reset share this one object,
 * so it must not be changed in place.
 */
const MEDIA_PREFERENCES: MediaPreferences = { isAudioMuted: false, isVideoMuted: true };

/**
 * `version` is left out on purpose of the type: it is optional, and the first update counts from 0
 * to 1.
 */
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

/**
 * Gives a new array in the original order and ignores exclusions that are not in the list.
 * Excluding H264 from the video codecs leaves VP8 and VP9; a missing list excludes nothing.
 */
const without = (codecs: string[], excluded: string[] = []) =>
  codecs.filter((codec) => !excluded.includes(codec));

/**
 * In the constraints reducer, `initialized` follows the spreads so that an update cannot undo it,
 * and a sent `video` replaces the old one as a whole. The fields beside it use `||`, so an empty
 * string keeps the former value, while an empty object replaces it. Selected devices are written
 * all three at once, even when undefined, but the rest of `availableDevices` survives. The `sets`
 * entries take null as well, which is how a sign-out clears the token.
 */
export const settingsSlice = slice(
  'settings',
  initialSettings,
  {
    'SETTINGS/SETTINGS_MEDIA_CONSTRAINTS': (state, update: MediaConstraintsUpdate) => ({
      ...state,
      mediaConstraints: {
        ...state.mediaConstraints,
        ...update.mediaConstraints,
        initialized: true,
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
    'SETTINGS/SETTINGS_RESET_MEDIA_PREFERENCES': (state) => ({
      ...state,
      mediaPreferences: MEDIA_PREFERENCES,
    }),
    'SETTINGS/SETTINGS_DEVICE_CAPABILITIES': (
      state,
      capabilities: Partial<Settings['deviceCapabilities']>,
    ) => ({
      ...state,
      deviceCapabilities: { ...state.deviceCapabilities, ...capabilities },
    }),
    'SETTINGS/SETTINGS_MEDIA_STREAM': (state, { stream }: { stream: MediaStream | null }) => ({
      ...state,
      mediaStream: stream,
    }),
    'SETTINGS/SETTINGS_FS_INFORMATION': (state, { fsInformation }: { fsInformation: FsInformation }) => ({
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
    'SETTINGS/SETTINGS_TOKEN': sets<Settings, 'token'>,
    'SETTINGS/SETTINGS_HOST': sets<Settings, 'host'>,
    'SETTINGS/SETTINGS_SERVICE_TOKEN': sets<Settings, 'serviceToken'>,
    'SETTINGS/SETTINGS_SERVICE_ID': sets<Settings, 'serviceID'>,
    'SETTINGS/SETTINGS_SERVICE_PASSWORD': sets<Settings, 'servicePassword'>,
    'SETTINGS/SETTINGS_SERVICE_APPNAME': sets<Settings, 'appName'>,
    'SETTINGS/SETTINGS_SERVICE_REMOTE_SERVICE': sets<Settings, 'remoteService'>,
    'SETTINGS/SETTINGS_SERVICE_RECORDING': sets<Settings, 'recording'>,
    'SETTINGS/SETTINGS_SERVICE_MONITORING': sets<Settings, 'monitoring'>,
    'SETTINGS/SETTINGS_LANGUAGE': sets<Settings, 'language'>,
    'SETTINGS/SETTINGS_FILE_CONFIG': sets<Settings, 'fileConfig'>,
    'SETTINGS/SETTINGS_THEME': sets<Settings, 'theme'>,
  },
  // The join screen hands its choices to the conference screen, a frame of its own, this way.
  { saved: ['mediaPreferences'] },
);
