import type { Empty } from './contract.ts';
import type { FileRecord } from './files.ts';

/** Live facts about a call that somebody is about to join; arrives whole, then in parts. */
export interface JoinInformation {
  calledServiceID?: string;
  numParticipants?: number;
  hasEnded?: boolean;
  hasSender?: boolean;
  canAnswerJoinRequests?: boolean;
  isRecordingOrRequestingRecording?: boolean;
}

export interface CallInvitation {
  /** A server may tell it only to the owner of the call and to the person whom it invites. */
  inviteID?: string;
  email?: string;
  user?: { _id: string; name: string; email: string };
}

/** A call as the server keeps it. Type "base" is a session placed to a service number. */
export interface ScheduledCall {
  _id: string;
  callID: string;
  type?: string;
  title: string;
  short_description: string;
  long_description_html: string;
  location: string;
  startDate: string;
  targetEndDate?: string;
  unlockDate?: string;
  endDate?: string;
  owner: { _id: string; name: string; email: string };
  defaultInvitationID: string;
  invitations: CallInvitation[];
  /** The people who have joined so far. Only their number is read. */
  participants: unknown[];
  isActive?: boolean;
  isRecording?: boolean;
  waitingArea?: boolean;
  trainingCall?: boolean;
  joinPreviewImage?: FileRecord | null;
  joinInformation?: JoinInformation;
}

/** Creates or changes a scheduled call. Start and end travel as milliseconds, the unlocking as a text. */
export interface ScheduledCallRequest {
  title: string;
  short_description: string;
  long_description_html: string;
  location: string;
  startDate: number;
  targetEndDate: number;
  unlockDate: string;
  invitations: ({ user: string } | { email: string })[];
  waitingArea: boolean;
  trainingCall: boolean;
  joinPreviewImage: FileRecord | null;
  /** The organizer's, in which mails give the time: "Europe/Berlin". Servers may ignore it. */
  timeZone?: string;
}

export interface SchedulingConfig {
  scheduling: { timeSpanInMinutesCallDuration: number; timeSpanInMinutesCallMinDuration: number };
  join: {
    snpwMediaPreferences: { audioMuted: boolean; videoMuted: boolean };
    numParticipantsAudioShouldBeMuted: number;
    /** Spelled as the server spells it. */
    snpwAutoJoinEnabed: boolean;
  };
}

export interface JoinNews {
  callID: string;
  joinInformation: JoinInformation;
}

declare module './contract.ts' {
  interface ToServer {
    'scheduling:request-status': { callID: string; inviteID: string };
  }
  interface FromServer {
    'scheduling:call-information': JoinNews;
    /** The first member has entered. */
    'scheduling:activate-call': JoinNews;
    'scheduling:call-ended': { callID: string };
  }
  interface ToWidgets {
    /** Somebody wants to see their scheduled calls as they are now. */
    'scheduling:outdated': void;
  }
  interface ToShell {
    'remote-service:redirect-to-qr-scanner': Empty;
    /**
     * The shell calls `enterAtOnce` when the person pressed for this call, was called, or comes back to it.
     * `wasInterrupted`: their page went away after they were let in; `wasHeard`: in the call, with the microphone on.
     */
    'conference:address-opened': {
      callID: string;
      enterAtOnce(wasInterrupted?: boolean, wasHeard?: boolean): void;
    };
    /** The lobby of a call has opened: the person has to read or to answer something before they enter. */
    'conference:lobby-opened': void;
  }
  interface Rest {
    'GET /api/callControl-scheduling': { answer: ScheduledCall[] };
    'POST /api/callControl-scheduling': { body: ScheduledCallRequest; answer: unknown };
    'GET /api/callControl-scheduling/:callID': { answer: ScheduledCall };
    'POST /api/callControl-scheduling/:callID': { body: ScheduledCallRequest; answer: unknown };
    'DELETE /api/callControl-scheduling/:callID': { answer: unknown };
    'GET /api/files/scheduledCallFile/:fileID/:callID/:inviteID': { answer: Blob };
    'GET /api/callControl-scheduling/get/config': { answer: SchedulingConfig };
    'GET /api/callControl-scheduling/invitation/:callID/:inviteID': { answer: ScheduledCall };
  }
}
