import { chooseCodecs, splitSipCredentials } from '../../../../media/sipConfiguration.ts';
import { isIrreplaceable, isLive, type MarkedStream } from '../../../../media/streams.ts';
import type { ConferenceState, MediaType, Participant } from '../../../../protocol/conference.ts';
import type { Settings } from '../../../app/settings/settingsSlice.ts';

type SessionSettings = Pick<
  Settings,
  | 'mediaConstraints'
  | 'isFsInformationValid'
  | 'fsInformation'
  | 'connectionQuality'
  | 'qualityConstraints'
  | 'availableDevices'
  | 'version'
>;

/** The data by which sessions are decided. The stage hands it over after every change. */
export interface SessionInputs {
  /** The own member's media. */
  liveState: Participant['live'];
  callState: Pick<ConferenceState, 'callID' | 'sip' | 'activeArea'>;
  /** The member who sends video. */
  senderState?: Pick<Participant, 'live'>;
  /** The server has this member as the sender, also while their own line is lost. */
  isSender?: boolean;
  settings: SessionSettings;
  /** The native AR view is about to take over; the server may not know yet. */
  isStartingAR?: boolean;
  /** This member has not agreed to be recorded, and so is neither heard nor seen. */
  mustAcceptRecording?: boolean;
}

export interface Wanted {
  userName: string;
  room: string;
  send: boolean;
  muted: boolean;
  excludedCodecs?: string[];
  /** The connection quality, which decides how much a picture may send. */
  quality: string;
  constraints: MediaStreamConstraints;
  /**
   * What is sent is the camera or microphone, which may be opened without asking. For a screen the person has to
   * choose.
   */
  isDevice: boolean;
  /** The session can't change its media, and has to be dialled anew for others. */
  isRigid?: boolean;
}

export interface Present {
  /** The registered local stream of the type. */
  local?: MarkedStream;
  session?: {
    userName: string;
    stream: MediaStream | false;
    muted: boolean;
    excludedCodecs?: string[];
    quality: unknown;
  };
}

export type Step = 'capture' | 'connect' | 'disconnect' | 'giveUp' | 'renegotiate' | 'unmute';

/** The session that server state and settings ask for; undefined while one of them rules it out. */
export function wantedSession(
  type: MediaType,
  inputs: SessionInputs,
  isLocked: boolean,
  isIOSApp = false,
): Wanted | undefined {
  const { liveState, callState, senderState, settings, isStartingAR, mustAcceptRecording } = inputs;
  if (mustAcceptRecording) return undefined;
  const { send, receive, muted, isDecoupled, content } = liveState[type];
  const { fsInformation: server, isFsInformationValid, mediaConstraints } = settings;
  const room = callState.sip.rooms[type];
  // The AR view needs the camera for itself.
  const { ar, features } = callState.activeArea;
  const isCameraTaken =
    isStartingAR || (liveState.video.send && (ar || features.some(({ name }) => name === 'ar')));
  const isPossible = mediaConstraints.initialized && isFsInformationValid && callState.callID && Number(room);
  if (!(send || receive) || isDecoupled || isCameraTaken || !isPossible || !server) return undefined;
  return {
    userName: splitSipCredentials({ type, server }).userName,
    room: String(room),
    // The iOS app can't show a placeholder in the camera's stead.
    send: send && !(isIOSApp && type === 'video' && (muted || isLocked)),
    muted: muted || isLocked,
    excludedCodecs: chooseCodecs(type, server, senderState?.live[type].codecs)?.exclude,
    quality: settings.connectionQuality,
    constraints: mediaConstraints[type],
    isDevice: content !== 'screen' && content !== 'stream',
    isRigid: isIOSApp,
  };
}

/** Whether a camera or microphone has to be opened, because the local stream is not the one to send. */
export function needsCapture(wanted: Wanted, local?: MarkedStream): boolean {
  if (!wanted.send || wanted.muted || local?.isLent) return false;
  if (!local || !isLive(local)) return wanted.isDevice;
  if (isIrreplaceable(local)) return false;
  return JSON.stringify(local.constraints) !== JSON.stringify(wanted.constraints);
}

/** The next step towards the wanted session; undefined when nothing is left to do. */
export function nextStep(type: MediaType, wanted: Wanted | undefined, present: Present): Step | undefined {
  const { session, local } = present;
  if (!wanted) return session && 'disconnect';
  const isHeard = wanted.send && !wanted.muted;
  // The iOS app can't send a placeholder.
  const isStandIn = wanted.isRigid && local?.isPlaceholder;
  // Nothing can bring back a screen or a stream of the shell that has ended.
  if (isHeard && !wanted.isDevice && !isLive(local) && !local?.isLent) return 'giveUp';
  if (!session) return 'connect';
  // The session is dialled anew when this member begins to show a picture.
  const startsToShow = type === 'video' && wanted.send && !session.stream && !isStandIn;
  if (session.userName !== wanted.userName || startsToShow) return 'disconnect';
  if (needsCapture(wanted, local)) return 'capture';

  // No step brings back a device that is lent: trying would never end.
  const canSend = isHeard && isLive(local) && !isStandIn;
  const hasOtherStream = canSend && session.stream !== local;
  const hasToStop = type === 'video' && !wanted.send && session.stream;
  const hasOtherCodecs =
    type === 'video' &&
    wanted.excludedCodecs &&
    String(session.excludedCodecs) !== String(wanted.excludedCodecs);
  const hasOtherQuality = type === 'video' && canSend && session.quality !== wanted.quality;
  if (hasOtherStream || hasToStop || hasOtherCodecs || hasOtherQuality)
    return wanted.isRigid ? 'disconnect' : 'renegotiate';
  if (canSend && session.stream && session.muted) return 'unmute';
  return undefined;
}

/** Whether a session that still connects may go on connecting. */
export function isSameCall(type: MediaType, before: Wanted, now: Wanted): boolean {
  const isSameDirection = type === 'audio' || before.send === now.send;
  return before.userName === now.userName && before.room === now.room && isSameDirection;
}
