import type { FsInformation } from './calls.ts';
import type { RemoteServiceConfig } from './connection.ts';
import type { Empty, On, SocketEvents, ToServer } from './contract.ts';
import type { FileMark } from './files.ts';
import type { RecordingConfig } from './recordings.ts';
import type { UserRecord } from './user.ts';

/** DOM events that carry the messages: to the widgets app on its window, to the shell on its document. */
export const TO_WIDGETS = 'angular-react-message';
export const TO_SHELL = 'react-angular-message';

/** `content` passes by reference: live objects such as the socket cross the bridge. */
export interface BridgeMessage {
  eventName: string;
  content?: unknown;
}

declare global {
  interface DocumentEventMap {
    [TO_SHELL]: CustomEvent<BridgeMessage>;
  }
}

/** The part of the socket client that both applications use. */
export interface LiveSocket {
  connected: boolean;
  id?: string;
  on: On<SocketEvents>;
  off<Name extends keyof SocketEvents>(name: Name, listener: (payload: SocketEvents[Name]) => void): void;
  /** The widgets app hands in its payloads in their envelope. */
  emit(name: keyof ToServer, message?: unknown): void;
}

/**
 * What a person has begun and neither saved nor given up. It outlives its screen, a reload, and its tab, for them alone.
 */
export interface KeptWork {
  /** The names of all work that is kept for the person. */
  names(): string[];
  /** What was kept under the name. An earlier version of the client may have written it. */
  find<Work extends object>(name: string): Partial<Work> | undefined;
  /** Takes the place of what was kept. The record must not change afterwards: hand in another. It may hold files. */
  keep(name: string, work: object): void;
  /** Forgets the work, because it was saved or the person gave it up. */
  drop(name: string): void;
}

/** Kept work that also holds how far the person has read. */
export interface WithPlace {
  /** Nothing was written or ticked yet. */
  isOnlyRead: boolean;
}

/** How somebody has left a screen, such as a list. */
export interface Bookmark {
  /** What they had sought, chosen or filled in. */
  view?: object;
  /** How far it was scrolled, in px, and how many entries were drawn by then. */
  top?: number;
  drawn?: number;
}

/** They last as long as the page. */
export interface Bookmarks {
  find(screen: string): Bookmark | undefined;
  /** Notes what has changed. */
  keep(screen: string, changes: Bookmark): void;
}

/** Kept with work for which files were uploaded. */
export interface WithUploads {
  /** The ids of those that nothing else names, with blanks between them. A sign-out that somebody chose deletes them. */
  uploads: string;
}

/** What a request saves. */
export interface SavedWork {
  /** The name of the kept work. */
  name: string;
  /** What people call it. */
  title: string;
  /** Whether the screen that sent the request is gone, so that the shell has to say how it ended. */
  isLeft(): boolean;
  /** Files that the stored record names until then, and the mark of those that were uploaded for such a record. */
  replaced?: { ids: string[]; mark: FileMark };
}

type Send<About> = (
  about: About,
  url: string,
  request: { method: string; headers: Headers; body?: string },
) => Promise<{ status: number; headers: Headers; data: unknown }>;

/** Lets the shell send what saves somebody's work, because a frame's own requests end when the frame is closed. */
export interface Saving {
  /** If the screen is gone when the answer comes, the shell drops the kept work and tells the person how it ended. */
  send: Send<SavedWork>;
  /**
   * Sends a small request with which the person leaves the work of this name, and perhaps the page. The kept work
   * stays.
   */
  sendLast: Send<string>;
  /** Waits while anything of this name is being sent. */
  ended(name: string): Promise<void>;
}

/** The hand-over after the handshake. Later ones may hold single fields only. */
export interface CommunicationData {
  host: string;
  token: string | null;
  socket: LiveSocket;
  language: string;
  serviceID: string;
  serviceToken: string;
  servicePassword: string;
  isAuthenticated: boolean;
  socketUser: Partial<UserRecord>;
  fsInformation: FsInformation;
  appName: string;
  remoteService?: RemoteServiceConfig;
  recording?: RecordingConfig;
  monitoring?: Record<string, unknown>;
  theme: 'light' | 'dark';
  /** The work that the person has begun. The shell keeps it, because a frame may go at any moment. */
  keptWork: KeptWork;
  bookmarks: Bookmarks;
  /** Follows once the frame is shown. */
  saving?: Saving;
  cordova?: unknown;
  plugins?: unknown;
  nodeRequire?: unknown;
}

/** What the widgets app reads of a feature. */
export interface FeatureEntry {
  isEnabled: boolean | null;
  hasToBeRole: string[] | null;
}

export interface FeatureList {
  enabled: Record<string, FeatureEntry>;
  optional: Record<string, FeatureEntry>;
}

/** Device ids that stand for the choice to use none. */
export const NO_CAMERA_ID = 'NOCAMERA';
export const NO_MICROPHONE_ID = 'NOMICROPHONE';

/** Chosen in place of a microphone: this client takes no part in the call's sound. */
export const NOT_CONNECTED_ID = 'NOTCONNECTED';

export interface MediaDeviceEntry {
  deviceId: string;
  id?: string;
  groupId?: string;
  kind?: string;
  label: string;
  facing?: string;
}

export interface AvailableDevices {
  allMediaDevices?: MediaDeviceEntry[];
  allVideoDevices?: MediaDeviceEntry[];
  allAudioDevices?: MediaDeviceEntry[];
  videoInputDevices: MediaDeviceEntry[];
  audioInputDevices: MediaDeviceEntry[];
  audioOutputDevices: MediaDeviceEntry[];
  selectedCamera?: MediaDeviceEntry | '';
  selectedMicrophone?: MediaDeviceEntry | '';
  selectedOutput?: MediaDeviceEntry | '';
  possibleFacingModes?: string[];
  selectedFacingMode?: string;
  isUsingFacingMode?: boolean;
}

/** `settings:media-constraints`: what the conference screen captures with. Each part may be missing. */
export interface MediaConstraintsUpdate {
  mediaConstraints?: {
    audio?: MediaStreamConstraints;
    video?: MediaStreamConstraints;
    sink?: MediaDeviceEntry | string;
  };
  availableDevices?: Partial<AvailableDevices>;
  connectionQuality?: string;
  facingMode?: { isUsingFacingMode: boolean };
  qualityConstraints?: Record<string, unknown>;
}

/** `conference:join-call`: the widgets app asks the shell to enter a call. */
export interface JoinCallMessage {
  callID: string;
  user: { id: string; name: string; email?: string };
  activeCall: {
    fsRoomNumber: string | number;
    defaultInvitationID: string;
    participants: { id: string; name: string } | { id: string; name: string }[];
  };
}

export type SelectedDevices = Pick<
  AvailableDevices,
  'selectedCamera' | 'selectedMicrophone' | 'selectedOutput'
>;

/** How somebody enters a call. */
export interface MediaPreferences {
  isAudioMuted: boolean;
  isVideoMuted: boolean;
  /** The call that they hold for; empty while their lobby has not led into one. */
  callID?: string;
}

/** Screens of the widgets app, as its routes name them. */
export interface ScreenChange {
  from: string;
  to: string;
}

export interface FullscreenRequest {
  enabled: boolean;
}

declare module './contract.ts' {
  interface ToWidgets {
    'communication:ready': true;
    'communication:data': Partial<CommunicationData>;
    'communication:updatelanguage': { language: string };
    'communication:theme-changed': Pick<CommunicationData, 'theme'>;
    'settings:service-information': Pick<CommunicationData, 'serviceID' | 'servicePassword' | 'serviceToken'>;
    'settings:media-constraints': MediaConstraintsUpdate;
    /** The codecs not to use. */
    'settings:media-codecs': { audio?: string[]; video?: string[] };
    'settings:media-preferences': { preferences: Partial<MediaPreferences> };
    'conference:problem-report': Empty;
    route: string;
    /** The shell's connection is registered again. */
    register: void;
    /**
     * All requests of the page are about to end, those of its frames, too. A frame that would lose something calls
     * `wait`. The others hand to `agree` what they do if nobody has to wait.
     */
    'requests:end': { wait(): void; agree(giveUp: () => void): void };
    resume: void;
  }
  interface ToShell {
    'communication:ready': true;
    /** The shell answers with `settings:media-constraints`. */
    'settings:refreshDevices': Empty;
    'settings:saveDevices': SelectedDevices;
    'conference:join-call': JoinCallMessage;
    'conference:receive_problem_report': unknown;
    /** This app has opened another one, such as the camera, and keeps its connection meanwhile. */
    'update-app-state-intent': { inIntent: boolean };
    /** Saves a file for the phone apps, in whose frames a download comes to nothing. */
    'file:save': { content: Blob; name: string };
    route: string;
    /** The app has gone from one of its screens to another, by itself. */
    'route:changed': ScreenChange;
    'redirect-to-dashboard': Empty;
    'redirect-to-login': Empty;
    'reload-app': Empty | void;
  }
}
