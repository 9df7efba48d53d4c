import type { Party } from './connection.ts';
import type { Empty } from './contract.ts';

export type MediaType = 'audio' | 'video';

/** "me", "all", "others", one member's id, or a list of ids. */
export type Destination = string | string[];

export interface ConferenceAction {
  name: string;
  params: Record<string, unknown>;
  destination: Destination;
  timestamp?: string;
}

/** What a client may send: the params of each action, by its name. */
export interface ConferenceActions {
  join: {
    preferences: {
      isAudioMuted: boolean;
      isVideoMuted: boolean;
      videoCodecs: string[];
      audioCodecs: string[];
    };
    capabilities: { canUseFlashlight: boolean };
    serviceID: string | null;
  };
  /** `external`: without a sign-in. */
  join_request: { external: boolean; inviteID: string; serviceID?: string | null };
  join_response: { isAllowedToJoin: boolean };
  join_cancel: Empty;
  hang_up: Empty;
  timeout: { isTimedOut: boolean };
  request_media_information: Empty;
  mute_session: { type: MediaType };
  muted_session: { type: MediaType };
  unmute_session: { type: MediaType; content: MediaContent; codecs?: string[] };
  unmuted_session: { type: MediaType };
  updated_session:
    | { type: MediaType; isConnected: boolean; thresholdReached: boolean }
    | { type: MediaType; muted: boolean; error: boolean };
  flashlight: { on: boolean };
  feature: { feature: string; open: boolean };
}

export type ActionName = keyof ConferenceActions;

export type SentAction<Names extends ActionName = ActionName> = {
  [Name in Names]: {
    name: Name;
    params: ConferenceActions[Name];
    destination: Destination;
  };
}[Names];

/** An action as the server delivers it; `params.originId` names the member it came from. */
export interface DeliveredAction {
  name: string;
  params: Record<string, unknown> & { originId?: string };
  timestamp?: string;
}

export type MediaContent = 'none' | 'camera' | 'screen' | 'stream' | 'microphone';

export interface SessionState {
  send: boolean;
  receive: boolean;
  muted: boolean;
  content: MediaContent;
  codecs?: string[];
  isConnected: boolean;
  inProgress: boolean;
  inError: boolean;
  isDecoupled?: boolean;
  thresholdReached?: boolean;
}

export interface ConferenceFeature {
  name: string;
  mode: 'interactive' | 'spectator';
  data?: unknown;
}

export type ParticipantRole = 'moderator' | 'regular' | 'restricted';

export interface Participant extends Party {
  isLoggedIn: boolean;
  isTimedOut?: boolean;
  roles: ParticipantRole[];
  /** What the member may do, and towards whom: keyed by action name. */
  skills: Record<string, { type: 'id' | 'role'; content: string }[]>;
  capabilities?: { canUseFlashlight: boolean };
  persistences: { lastSeenChatMessage: number };
  live: {
    audio: SessionState;
    video: SessionState;
    capabilities?: { canUseFlashlight: boolean };
    files: { name: string }[];
    features: ConferenceFeature[];
    metadata: {
      hand: boolean;
      color: string;
      flashlight: boolean;
      isRecording: boolean;
      isRequestingRecording: boolean;
      acceptedRecording?: boolean;
      recordingType?: string;
      soundMuted?: boolean;
      devices: { audio: string; video: string };
    };
  };
}

export interface HistoryEntry {
  id: string;
  user: Party;
  action: { name: string; params: Record<string, unknown>; timestamp: string };
  isHidden?: boolean;
}

/** The state of one conference. The server owns it; every member mirrors it. */
export interface ConferenceState {
  callID: string;
  inviteID: string;
  type?: string;
  /** Start of the call in milliseconds since 1970. */
  time?: number;
  hasEnded?: boolean;
  encryptionEnabled?: boolean;
  sip: { rooms: { audio: number; video: number } };
  activeArea: { features: ConferenceFeature[]; participants: Participant[] };
  waitingArea: { isActive: boolean; isAutoAllowing?: boolean; participants: Participant[] };
  absentArea: { isActive: boolean; participants: Participant[] };
  history: HistoryEntry[];
  information: { title: string; description: string; tags: string[]; editor?: Party };
}

/** `path` is dotted, below the state; numbers in it index lists. */
export interface StateUpdate {
  path: string;
  value: unknown;
}

export interface StatePartial {
  version: number;
  stateUpdates: StateUpdate[];
}

export interface StateComplete {
  version: number;
  state: ConferenceState;
}

/** The shell, which doesn't speak through the widgets app's envelope, names the sender itself. */
export interface ActionRequest {
  callID: string;
  from?: { id: string | null; name: string };
  action: SentAction & { timestamp: string };
}

declare module './contract.ts' {
  interface ToServer {
    'conference:action-request': ActionRequest;
    'conference:request-state-complete': { callID: string };
  }
  interface FromServer {
    'conference:action-response': DeliveredAction;
    'conference:state-complete': StateComplete;
    'conference:state-partial': StatePartial;
  }
  interface ToWidgets {
    'conference-information': { callID: string };
    'conference:hang-up': Empty;
    'conference:cleanup': void;
    'conference:feature-close': { feature: string };
    /** The shell needs the camera, the microphone or, without a type, both. */
    'conference:end-stream': { type?: MediaType };
    'mediastream:save-stream': { type: MediaType; stream: MediaStream };
  }
  interface ToShell {
    /** Every action of the conference screen, also those that only the shell carries out. */
    'conference:react-conference-action': { callID: string; action: ConferenceAction };
  }
}
