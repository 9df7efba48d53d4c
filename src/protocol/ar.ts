import type { ConferenceActions, Destination, SessionState } from './conference.ts';
import type { Empty } from './contract.ts';

export interface ArFlag {
  id: number;
  label: string;
}

export const LONGEST_FLAG_LABEL = 200;

/** The member who runs the AR view. */
export interface ArParticipant {
  id: string;
  device: string;
}

/** What the members share while one of them runs the AR view. The server owns it, apart from the conference. */
export interface ArState {
  participants: { id: string; name: string }[];
  hasEnded: boolean;
  flags: ArFlag[];
  /** "off", "starting", and whatever else the server names. */
  status: string;
  activeParticipant: Partial<ArParticipant> | null;
}

export interface ArStartResult {
  isConnected: boolean;
  isErrored: boolean;
  isTimedOut: boolean;
}

export const FAILED_START: ArStartResult = { isConnected: false, isErrored: true, isTimedOut: false };

/** The params of each AR action, by its name. */
interface ArActions {
  create_flag: ArFlag;
  update_flag_label: ArFlag;
  delete_flag: Pick<ArFlag, 'id'>;
  start_ar: { oldActiveParticipant: Partial<ArParticipant>; metadata: { device: string } };
  stop_ar: Empty;
  start_complete: ArStartResult;
}

export type ArAction = {
  [Name in keyof ArActions]: { name: Name; params: ArActions[Name]; destination: Destination };
}[keyof ArActions];

export interface ArResponse {
  name: 'started_ar' | 'stopped_ar' | 'error';
  params: Record<string, unknown>;
}

export interface ArStatePartial {
  version: number;
  stateUpdates: { path: string; valueNew: unknown }[];
}

export interface ArStateComplete {
  version: number;
  state: ArState;
}

export interface ArJoinRequest {
  roomID: string;
  user: { id: string | null; name: string };
  activeParticipant?: ArParticipant;
}

export interface ArMediaSettings {
  BITRATE?: number;
  RESOLUTION?: string;
  FRAMERATE?: number;
  EXCLUDED_CODECS?: string[];
}

type ByDevice = Partial<Record<string, ArMediaSettings>>;

/** The settings by the system's version ("16.5") and then by model ("iphone14"). Each level has a `default`. */
export interface ArConfig {
  ios?: { default?: ArMediaSettings } & Partial<Record<`${number}.${number}`, ByDevice>>;
}

export interface ArServer {
  Hostname: string;
  Username?: string;
  Password?: string;
  Port?: string | number;
}

/** All that the native view needs to take this member's place in the call. */
export interface ArStartConfiguration {
  /** Two accounts are joined by a comma: audio, video. */
  Freeswitch: Required<ArServer>;
  TurnServers: ArServer[];
  StunServers: ArServer[];
  /** Seconds. */
  IceTimeout?: number | string;
  AudioRoomNumber: number;
  VideoRoomNumber: number;
  Bitrate?: number;
  Resolution?: string;
  Framerate?: number;
  ExcludedCodecs?: string[];
  isAudioMuted: boolean;
  AppServer: { Hostname: string };
  /** Pairs the view with this client on the server. */
  secret: string;
}

/** The start configuration with the server's address, as the shell hands it to the view. */
export type ArConnection = ArStartConfiguration & { hostname: string };

export interface ArViewRequest {
  name: string;
  params?: { flag?: Partial<ArFlag> };
  isAudioMuted?: boolean;
}

/** What a client tells its view, by way of the server. */
export interface ToArView {
  'cordova-unity:stop': { secret: string };
  'cordova-unity:pointer': { secret: string; params: ConferenceActions['pointer'] };
  'cordova-unity:state-complete': { secret: string; params: ArStateComplete };
  'cordova-unity:participant-state-update': {
    secret: string;
    params: { state: { audio: Pick<SessionState, 'muted' | 'inProgress'> }; version: number };
  };
}

declare module './contract.ts' {
  interface ToServer extends ToArView {
    'arState:join-request': ArJoinRequest;
    'arState:request-state-complete': { roomID: string };
    'arState:action-request': { roomID: string; action: ArAction & { timestamp: string } };
    /** Sent by a member, and then by the view, which has no tokens. */
    'cordova-unity:register': { secret: string };
    /** These two come from the view. */
    'cordova-unity:action-request': ArViewRequest & { secret: string };
    'cordova-unity:start-complete': ArStartResult & { secret: string };
  }
  interface FromServer extends ToArView {
    'arState:state-partial': ArStatePartial;
    'arState:state-complete': ArStateComplete;
    'arState:action-response': ArResponse;
    'cordova-unity:action-request': ArViewRequest;
    'cordova-unity:start-complete': ArStartResult;
  }
  interface ToShell {
    'ar:start-ar': ArStartConfiguration | undefined;
    'ar:stop-ar': void;
    'ar:pointer': ConferenceActions['pointer'];
    'ar:state-change': ArStateComplete;
  }
  interface ToWidgets {
    /** An action that the shell sends on as it is. */
    'angular:ar:action': ArAction;
  }
  interface Rest {
    'GET /api/ar/config': { answer: ArConfig };
  }
}
