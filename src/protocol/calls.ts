import type { Party } from './connection.ts';
import type { ContactRecord } from './contacts.ts';

export type CallRole = 'sender' | 'receiver';

/** The media server's record as `callControl:callJoined` brings it. Two accounts are joined by a comma. */
export interface FsConfig {
  username: string;
  password: string;
  /** Host, with its port where it is not the usual one. */
  hostname: string;
  port?: string | number;
  turnServers?: TurnServer[];
  stunServers?: { URL: string }[];
  /** Seconds. */
  iceTimeout?: number | string;
  excludedCodecs?: string[] | Record<string, string[]>;
}

export interface TurnServer {
  URL: string;
  USER: string;
  PASSWORD: string;
}

/** The same settings as the client keeps them and hands them to the widgets app. */
export interface FsInformation {
  userName: string;
  hostname?: string;
  fsHostName: string;
  password: string;
  sipPort: string | number;
  sipURL: string;
  turnServers?: TurnServer[];
  stunServers?: { URL: string }[];
  iceTimeout?: number | string;
  excludedCodecs?: string[];
}

export interface CallJoined {
  callID: string;
  fsConfig: FsConfig;
  defaultInvitationID: string;
  participants: Party[];
  fsRoomNumber: string | number;
}

export interface JoinCallRequest {
  id: string;
  callID: string;
  name: string;
  role: CallRole;
}

export const CALL_MESSAGE_METHODS = ['INVITE', 'MESSAGE', 'BYE', 'REFDATA'] as const;

export type CallMessageMethod = (typeof CALL_MESSAGE_METHODS)[number];

/** A message that the server relays between the members of a call. */
export interface CallMessage {
  from: Party;
  callID: string;
  method: CallMessageMethod;
  module: string;
  body: unknown;
}

export const CLAIM_CONTENTS = ['camera', 'screen', 'whiteboard'] as const;

export type ClaimContent = (typeof CLAIM_CONTENTS)[number];

interface ClaimMessage {
  callID: string;
  content: ClaimContent;
}

export interface ClaimAnswer {
  allowed: boolean;
  content: ClaimContent;
  /** Milliseconds since 1970. */
  time: number;
  /** Milliseconds to wait before acting. */
  waitTime?: number | string;
}

/** Notes that travel with a service session. */
export interface CallInformation {
  tags: string[];
  title: string;
  description: string;
}

export interface ServiceSessionRequest {
  serviceId: string;
  password: string;
  from?: Party;
  callerRole: CallRole;
  callInformation?: CallInformation;
  invitations?: ServiceInvitation[];
}

export type ServiceInvitation =
  | { type: 'phone' | 'email'; value: string }
  | { type: 'contacts'; value: { name: string; email: string; _id: string } };

/** Answers to a request for a service session that fails. */
export const SERVICE_SESSION_ERRORS = [
  'wrongCombination',
  'noConnectionToMediaserver',
  'userIsBusy',
  'unexpectedError',
  'ActionNotPermitted',
  'TooManyCallsOpen',
] as const;

export type ServiceSessionError = (typeof SERVICE_SESSION_ERRORS)[number];

/** How far it is with ringing somebody, or how that ended. "unreachable": who has an account finds a notification. */
export type CalledAgain = 'ringing' | 'declined' | 'busy' | 'unanswered' | 'unreachable';

/** All it takes to enter a call. */
export interface CallAccess {
  callID: string;
  defaultInvitationID: string;
}

export interface CallMembers {
  callID: string;
  participants: Party[];
}

/** A session that others enter by its link. */
export interface NewCall {
  /** The people to invite. For a group call these are the chosen contacts themselves. */
  participants: readonly (ServiceInvitation | Partial<ContactRecord>)[];
  obj: true;
  callData?: ServiceSessionRequest['callInformation'] & { invitations: ServiceInvitation[] };
  /** Sent again with the same one, the request makes no second call and invites nobody twice, where the server knows it. */
  uuid?: string;
}

/** `answer` is what became of the ringing at a customer whose number was entered. */
type ServiceSessionRefusals = Record<`callControl:${ServiceSessionError}`, { answer?: CalledAgain } | void>;

declare module './contract.ts' {
  interface ToServer {
    'callControl:establishServiceSession': ServiceSessionRequest;
    'callControl:joinCall': JoinCallRequest;
    'callControl:callInformation': { callID: string };
    'callControl:callMessage': CallMessage;
    'callControl:broadcastCallMessage': CallMessage;
    'callControl:CLAIM': ClaimMessage & { time: number };
    'callControl:CLAIMSTILLINPROGRESS': ClaimMessage;
    'callControl:CLAIMENDED': ClaimMessage;
    'callControl:updateRequestingRecording': { callID: string; isRequestingRecording: boolean };
  }
  interface FromServer extends ServiceSessionRefusals {
    'callControl:CALLSTARTED': CallAccess;
    /** Repeated over the next line for a customer who may not have heard of it. */
    'callControl:serviceSessionRequested': CallAccess & { isRepeated?: boolean };
    'callControl:callJoined': CallJoined;
    /** "active" for a running call, "ended" for one that is over. A call that begins may have neither. */
    'callControl:callInformation': { callID?: string; resultStatus?: string };
    'callControl:callMessage': CallMessage;
    'callControl:MESSAGE:recordingOptIn': CallMessage;
    'callControl:CLAIMANSWER': ClaimAnswer;
    'callControl:STOPSENDING': { content: ClaimContent };
    'callControl:userJoined': CallMembers & Party;
    'callControl:userDisconnect': { id: string };
    'callControl:userReconnected': CallMembers & { id: string };
    'callControl:terminateCall': { callID: string };
    'callControl:notFoundAnymore': void;
  }
  interface Rest {
    'POST /api/v1/calls': { query: { userId?: string }; body: NewCall; answer: CallAccess };
  }
}
