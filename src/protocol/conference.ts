import type { JoinCallMessage, MediaDeviceEntry } from './bridge.ts';
import type { CalledAgain } from './calls.ts';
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

export type FeatureMode = 'interactive' | 'spectator';

/** What a feature tells the others as it starts. The server passes it on unchanged. */
export interface FeatureData {
  /** The whiteboard's picture: the name of a snapshot. */
  image?: string;
  arStateID?: string;
  activeParticipant?: { id: string; device: string };
  [field: string]: unknown;
}

/** `deviceId` may also be a facing mode: "environment" or "user". */
export type DeviceChange = {
  type: MediaType;
  content: MediaContent;
  deviceId: string;
  label: string;
};

/** What a member who grants remote access shows of their devices. */
export interface RemoteAccessData {
  audio: MediaDeviceEntry[];
  video: MediaDeviceEntry[];
  selectedAudio?: MediaDeviceEntry | '';
  selectedVideo?: MediaDeviceEntry | '';
  selectedFacingMode?: string;
  isUsingFacingMode?: boolean;
  possibleFacingModes?: string[];
  connectionQuality: string;
}

export type ConferenceNotes = {
  title: string | null;
  description: string | null;
  tags: string[];
};

/** The notes of a call, as a member writes them. */
export interface WrittenNotes {
  title: string;
  description: string;
  tags: string[];
}

/** In characters, for each text of a running call's notes; `tags` is how many there may be. */
export const CALL_NOTES_LIMITS = { title: 2000, description: 10_000, tag: 2000, tags: 50 };

/** The beginning of the names under which each call's notes are kept that a person has not saved. */
export const UNSAVED_NOTES = 'call notes';

export interface UnsavedNotes {
  callID: string;
  notes: WrittenNotes;
  /** The notes as they were when the member began to write. */
  before: WrittenNotes;
}

export type RecordingType = 'stream' | 'screen';

/** In characters, for a chat message as it is sent, URI-encoded. */
export const LONGEST_CHAT_MESSAGE = 16 * 1024;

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
  join_request: {
    external: boolean;
    inviteID: string;
    serviceID?: string | null;
    /** They agreed in the lobby to be recorded. */
    acceptedRecording?: boolean;
    /** Their page went away while they were in the call, as by a reload: they have not hung up. */
    wasInterrupted?: boolean;
  };
  join_response: { isAllowedToJoin: boolean };
  join_cancel: Empty;
  join_auto_allow: { isAllowedToAutoJoin: boolean };
  reinvite: { id: string };
  kick: { ids: string[] };
  moderate_participant_role: { role: string };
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
  couple_session: { type: MediaType };
  decouple_session: { type: MediaType };
  flashlight: { on: boolean };
  /** `resetRemoteAccess`: the sender gives the grant back. */
  change_device: DeviceChange & { resetRemoteAccess?: boolean };
  change_quality: { qualityType: string };
  change_capabilities: { capabilities: { canUseFlashlight: boolean } };

  /** `message` is URI-encoded. One that is sent again over a new line keeps its `id`. */
  chat: { message: string; id?: string };
  hide_history_entry: { id: string };
  show_history_entry: { id: string };
  update_persistences: { lastSeenChatMessage: number };
  hand: { raise: boolean };
  /** `x` and `y` run from 0 to 1 across the picture. */
  pointer: { x: number; y: number; color: string; uuid: string };
  feature: { feature: string; open: boolean; mode?: FeatureMode; data?: FeatureData };
  join_feature: { feature: string; mode: FeatureMode; data?: FeatureData };
  /** `before`: what the writer saw. Where others have changed the same since, nothing is replaced; older servers do. */
  conference_notes_save: ConferenceNotes & { before?: ConferenceNotes };
  conference_notes_edit: Empty;
  conference_notes_cancel: Empty;
  /** `id` names one of the conference's notices; `textParams` fills its places, such as "${0}". */
  notification: { id: string; textParams?: Record<string, string> };
  problem_report: { comments: string; inquirer: string };
  problem_report_abort: Empty;

  request_trigger_snapshot: Empty;
  request_publish_snapshot: Empty;
  publish_snapshot: { filename: string };
  request_remoteaccess: Empty;
  /** With `skipSnackbar` no notice tells of the refusal. */
  response_remoteaccess:
    | { isAllowedToAccess: true; data: RemoteAccessData }
    | { isAllowedToAccess: false; data: { skipSnackbar?: boolean } };
  request_remotequality: Empty;
  response_remotequality: { qualityType: string };
  request_recording: Empty;
  recording_optin_response: { accepted: boolean };
  start_recording: { type: RecordingType };
  stop_recording: Empty;
  update_user_encryption_key: { encryptionKey: string };
}

export type ActionName = keyof ConferenceActions;

/** The name of a skill: an action that a member may send, or a permission without an action. */
export type SkillName =
  | ActionName
  | 'invite'
  | 'claim_session'
  | 'share_screen'
  | 'access_participant_details'
  | 'record'
  | 'skin_referent'
  | 'skin_moderator'
  | 'join_information'
  | 'present'
  | 'request_device_settings';

/**
 * The participants on whom a skill may be used: a member by id, everybody with a role or, with the role "me", its
 * owner.
 */
export type Skill = { type: 'id' | 'role'; content: string }[];

export type SentAction<Names extends ActionName = ActionName> = {
  [Name in Names]: {
    name: Name;
    params: ConferenceActions[Name];
    destination: Destination;
  };
}[Names];

/** The actions that the server passes on unchanged. */
type Relayed =
  | 'change_device'
  | 'change_quality'
  | 'pointer'
  | 'notification'
  | 'problem_report'
  | 'request_remoteaccess'
  | 'response_remoteaccess'
  | 'request_remotequality'
  | 'response_remotequality';

/** What the server delivers: the params of each action, by its name. */
export interface DeliveredActions extends Pick<ConferenceActions, Relayed> {
  join_response: { isAllowedToJoin: boolean; isAnyoneSendingVideo: boolean };
  kick_response: { userToKick: string };
  feature_response: { feature: string; open?: boolean; data?: FeatureData };
  trigger_snapshot: Empty;
  /** Asks for the photo that was taken on `trigger_snapshot`. */
  publish_snapshot: Empty;
  /** The server doesn't take an action of this member; a chat message is named by its `id`. */
  error: { action?: unknown; id?: unknown };
}

export type DeliveredName = keyof DeliveredActions;

/** An action as the server delivers it; `params.originId` names the member it came from. */
export type DeliveredAction<Names extends DeliveredName = DeliveredName> = {
  [Name in Names]: {
    name: Name;
    params: (DeliveredActions[Name] extends Empty ? unknown : DeliveredActions[Name]) & { originId?: string };
    timestamp?: string;
  };
}[Names];

/** The state of this client's microphone or camera, as `createMediaStreamService` knows it. */
export type DeviceState =
  /** None is chosen. */
  | 'none'
  | 'off'
  /** It is being opened: the browser asks the person, or the device is slow. */
  | 'opening'
  | 'live'
  /** The browser or the system keeps it from the call. */
  | 'refused'
  /** Another program has it, or it doesn't start. */
  | 'busy'
  /** The chosen one isn't connected. */
  | 'lost'
  /** A dialog of the shell uses it, and sends new constraints when it is free again. */
  | 'lent';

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

interface MediaFlow {
  device: DeviceState;
  isSending: boolean;
  isReceiving: boolean;
  isConnected: boolean;
  content: MediaContent;
}

/** In ms: so long a call waits for a member whose line is lost. */
export const LONGEST_ABSENCE = 90_000;

/** In ms: so long the conference screen may take to finish something, such as a recording, before it hangs up. */
export const LONGEST_LEAVING = 5000;

/** The state of the toolbar's microphone button, for the strip that shows one while something covers the toolbar. */
export interface MicrophoneButton {
  icon: string;
  label: string;
  title: string;
  isPressed: boolean;
  isWarning?: boolean;
  isDisabled?: boolean;
  /** Another member has just switched it, and for a moment it takes no press. */
  isHeld?: boolean;
  isBusy?: boolean;
}

/** What the conference screen tells the shell of this member and their media. */
export interface LiveMedia extends Record<MediaType, MediaFlow> {
  isJoined: boolean;
  /** Nobody else is in the call. */
  isAlone: boolean;
  /** This member's role lets them neither share their screen nor set another's devices. */
  isRestricted?: boolean;
  /** The name of a guest who waits until this member lets them in. */
  waiting?: string;
  /** The id of the member who shows a picture; empty when nobody does. */
  sender: string;
  /** Nobody shows a picture only because the sender's camera is missing: they can be given another one. */
  isPaused?: boolean;
  /** What that picture shows. */
  picture: MediaContent;
  torch: { isAvailable: boolean; isOn: boolean };
  /** The start of the call, in milliseconds since 1970. */
  since?: number | null;
  /** None where the member may not switch it. */
  microphone?: MicrophoneButton;
  /** Says whether this member ("own") or another has asked to record, while members still have to agree. */
  recordingRequest?: 'own' | 'others';
}

export interface ConferenceFeature {
  name: string;
  mode: FeatureMode;
  data?: FeatureData;
}

export type ParticipantRole = 'moderator' | 'regular' | 'restricted';

export interface Participant extends Party {
  isLoggedIn: boolean;
  isTimedOut?: boolean;
  /** This guest was refused less than a minute ago, and asks again. Older servers don't send it. */
  wasRefused?: boolean;
  /** Somebody has called this absent member again: how far that is, or how it ended. Older servers don't say it. */
  calledAgain?: CalledAgain;
  roles: ParticipantRole[];
  /** What the member may do, and towards whom. */
  skills: Partial<Record<SkillName, Skill>>;
  capabilities?: { canUseFlashlight: boolean };
  /** `lastSeenChatMessage`: how many of the call's chat messages the member has read. */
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
      /**
       * They came in past the lobby while a recording was asked for or ran. Until their `recording_optin_response`
       * accepts it, the server gives them no sound and no picture, in either direction; who doesn't agree hangs up. Older
       * servers don't say it, and the client sees for itself.
       */
      mustAcceptRecording?: boolean;
      recordingType?: RecordingType;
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
  /** "training" in a training call. */
  type?: string;
  /** Start of the call in milliseconds since 1970. */
  time?: number;
  hasEnded?: boolean;
  encryptionEnabled?: boolean;
  sip: { rooms: { audio: number; video: number } };
  activeArea: { features: ConferenceFeature[]; participants: Participant[]; ar?: ConferenceFeature | null };
  waitingArea: { isActive: boolean; isAutoAllowing?: boolean; participants: Participant[] };
  absentArea: { isActive: boolean; participants: Participant[] };
  history: HistoryEntry[];
  /** `editor` is the name of the member who edits them. */
  information: ConferenceNotes & { editor?: string | null };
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

/** The shell sends the action itself, and so it also names the sender, which the widgets app adds by itself. */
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
    /** Also reaches the frames beside the conference's, which learn nothing else of the call. */
    'conference-information': { callID: string; isRestricted?: boolean };
    'conference:hang-up': Empty;
    'conference:cleanup': void;
    /** Somebody pressed the microphone's button in the strip, because something covers the toolbar. */
    'conference:toggle-microphone': void;
    /** The person pressed Back, and the shell has stopped it so that the screen can answer. */
    'conference:back-button': void;
    'conference:feature-close': { feature: string };
    /** The shell needs the camera, the microphone or, without a type, both. */
    'conference:end-stream': { type?: MediaType; source?: 'local' | 'remote' };
    /** Sends the stream that was handed over with `mediastream:save-stream`. */
    'conference:unmute-stream': { type: MediaType };
    'conference:mute-stream': { type: MediaType };
    'conference:couple-session': { type: MediaType };
    'conference:decouple-session': { type: MediaType };
    'conference:feature': ConferenceActions['feature'];
    'conference:join-feature': ConferenceActions['join_feature'];
    /** This member has let another, by `id`, choose their devices. */
    'conference:remote-access': { id: string };
    /** The widgets app sends this action to the server unchanged. */
    'angular:conference:action': SentAction;
    /** A member's client has pointed by a call message; `x` and `y` are shares of the picture. */
    'conference:show-point': { pointer: Omit<ConferenceActions['pointer'], 'uuid'> };
    'mediastream:save-stream': { type: MediaType; stream: MediaStream };
  }
  interface ToShell {
    /** Every action of the conference screen, also those that only the shell carries out. */
    'conference:react-conference-action': { callID: string; action: ConferenceAction };
    /** The latest actions of a member who leaves, which the server may not have heard on a dead line. */
    'conference:unheard': { callID: string; actions: SentAction[] };
    /** Somebody hangs up while their snapshot is being saved. The shell goes on with it, because this screen ends. */
    'conference:unsaved-snapshot': { callID: string; data: string; isUnderWay: boolean };
    /** This client was removed from the call. */
    'conference:kick_response': JoinCallMessage;
    'conference:live-media': LiveMedia;
    /** Somebody new speaks in the chat, which is closed. The shell has the sound, because this screen began without a press. */
    'conference:new-message': void;
    /** Somebody has written, and a tool covers this screen. The shell tells it above that. */
    'conference:heard-from': { text: string; delay?: number };
    /** A member has pointed; `x` and `y` are shares of the picture's width and height. */
    'conference:pointer': { pointer: Omit<ConferenceActions['pointer'], 'uuid'> };
    /** The iOS app chooses again whether its sound comes from the speaker, the earpiece or a headset. */
    'conference:change-sink-ios': void;
    /** Why the person's camera or microphone isn't on, where only the shell knows what helps. */
    'conference:device-trouble': { type: MediaType; device: DeviceState };
    /** The desktop program's screen or window that is about to be shared; nameless where the program itself asked. */
    'conference:screen-chosen': { id: string; name: string };
    /** This member has let another, by `id`, choose their devices, or takes it back. */
    'conference:remote-access': { id: string; isGranted: boolean };
    'conference:change-device': DeviceChange;
    'conference:change-quality': { qualityType: string };
    /** Tells the native AR view of a change. The view carries the sound while it is open. */
    'conference:state-change': {
      state: { audio: Pick<SessionState, 'muted' | 'inProgress'> };
      version: number;
    };
    'feature:request-join-cad-viewer': Empty;
    /**
     * The screen asks the question `title`, or without one nothing any more. While one that `canWait` is open, all else
     * can be used. One that `isAside` closes nothing: a notice names it where it is hidden.
     */
    'conference:question': { title?: string; canWait?: boolean; isAside?: boolean };
  }
}
