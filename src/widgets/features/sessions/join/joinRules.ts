import {
  NO_CAMERA_ID,
  NO_MICROPHONE_ID,
  type MediaDeviceEntry,
  type MediaPreferences,
} from '../../../../protocol/bridge.ts';
import { UNREGISTERED_NAME } from '../../../../protocol/connection.ts';
import type { UserRecord } from '../../../../protocol/user.ts';
import type { Settings } from '../../../app/settings/settingsSlice.ts';
import type { SocketIdentity } from '../../../app/user/userSlice.ts';
import type { InvitedCall, Join } from './joinSlice.ts';

/** The person who is about to join the call. */
export interface Visitor {
  user: Pick<UserRecord, '_id'> | null;
  serviceID: string | null;
  isSmartGlasses: boolean;
  /** They pressed for this call, were called, or come back to it. Others follow an address, perhaps a stranger's. */
  wantsIn: boolean;
  /** Their page went away while they were in the call. */
  wasInterrupted?: boolean;
}

type Call = Pick<
  InvitedCall,
  'type' | 'owner' | 'joinInformation' | 'defaultInvitationID' | 'targetEndDate' | 'config'
>;

/** A call that somebody placed to this client's service number. */
export const isServiceNumberCall = (
  { type, joinInformation }: Pick<Call, 'type' | 'joinInformation'>,
  serviceID: string | null,
) => type === 'base' && Boolean(serviceID) && joinInformation?.calledServiceID === serviceID;

export function isOver({ type, joinInformation, targetEndDate }: Call, now: number): boolean {
  if (joinInformation?.hasEnded === false) return false;
  return type === 'base' || (targetEndDate !== undefined && Date.parse(targetEndDate) < now);
}

/** How many are in the call already, when that is so many that the next one enters in silence. */
export function crowdThatMutes({ joinInformation, config }: Pick<Call, 'joinInformation' | 'config'>) {
  const present = joinInformation?.numParticipants ?? 0;
  return present >= (config?.numParticipantsAudioShouldBeMuted || 999) ? present : 0;
}

/** Whether microphone and camera are on at first. */
export function firstPreferences(call: Call, { user, serviceID, wantsIn }: Visitor): MediaPreferences {
  if (wantsIn && isServiceNumberCall(call, serviceID)) {
    const { audioMuted = false, videoMuted = true } = call.config?.snpwMediaPreferences ?? {};
    return { isAudioMuted: audioMuted, isVideoMuted: videoMuted };
  }
  return { isAudioMuted: !user || crowdThatMutes(call) > 0, isVideoMuted: true };
}

const NO_DEVICE = [NO_CAMERA_ID, NO_MICROPHONE_ID];

/** The entry that stands for "no camera" or "no microphone". */
export const isNoDevice = (device: MediaDeviceEntry | '' | undefined) =>
  Boolean(device) && NO_DEVICE.includes((device as MediaDeviceEntry).deviceId);

/** What can be on: nothing without its device, and no second picture beside the one that is shown. */
export function possiblePreferences(
  { mediaPreferences, availableDevices }: Pick<Settings, 'mediaPreferences' | 'availableDevices'>,
  call: Pick<Call, 'joinInformation'>,
): MediaPreferences {
  const { selectedCamera, selectedMicrophone } = availableDevices;
  return {
    isAudioMuted: mediaPreferences.isAudioMuted || isNoDevice(selectedMicrophone),
    isVideoMuted:
      mediaPreferences.isVideoMuted || isNoDevice(selectedCamera) || call.joinInformation?.hasSender === true,
  };
}

export interface Entry {
  params: { external: boolean; inviteID: string; serviceID?: string };
  /** Somebody in the call decides whether this visitor comes in. */
  asks: boolean;
}

const isOwner = ({ owner }: Pick<Call, 'owner'>, user: Visitor['user']) =>
  user !== null && owner?._id === user._id;

/** The request that enters without a look at the lobby, or null for everybody else. */
export function entryAtOnce(call: Call, visitor: Visitor): Entry | null {
  const { user, serviceID, isSmartGlasses, wantsIn, wasInterrupted } = visitor;
  if (!wantsIn) return null;
  const external = !user;
  const inviteID = call.defaultInvitationID;
  if (isOwner(call, user) || (user && wasInterrupted)) return { params: { external, inviteID }, asks: false };
  const isOwnNumber = isServiceNumberCall(call, serviceID);
  if (isOwnNumber && call.config?.snpwAutoJoinEnabed) {
    return { params: { external, inviteID, serviceID: serviceID ?? '' }, asks: false };
  }
  if (!isSmartGlasses) return null;
  return {
    params: { external, inviteID, serviceID: isOwnNumber ? (serviceID ?? '') : '' },
    asks: (external && !isOwnNumber) || call.type === 'training',
  };
}

/** The request of the lobby's button. */
export function entryFromLobby(
  call: Call,
  inviteID: string,
  { user, serviceID }: Pick<Visitor, 'user' | 'serviceID'>,
): Entry {
  if (user) {
    return {
      params: { external: false, inviteID },
      asks: call.type === 'training' && !isOwner(call, user),
    };
  }
  return isServiceNumberCall(call, serviceID)
    ? { params: { external: true, inviteID, serviceID: serviceID ?? '' }, asks: false }
    : { params: { external: true, inviteID }, asks: true };
}

type Door = Pick<InvitedCall, 'isActive' | 'targetEndDate' | 'joinInformation' | 'unlockDate'>;

/** Why a request would be in vain now, or null when it can be sent. */
export function hindrance(
  { targetEndDate, unlockDate, isActive, joinInformation }: Door,
  { asks, params }: Entry,
  now: number,
): 'notActive' | 'nobodyThere' | 'tooEarly' | null {
  const isWaitedFor = Boolean(targetEndDate) && !isActive;
  const isAnybodyThere = !params.external || joinInformation?.canAnswerJoinRequests === true;
  if (!asks || (!isWaitedFor && isAnybodyThere)) return null;
  if (targetEndDate && unlockDate && Date.parse(unlockDate) > now) return 'tooEarly';
  return isWaitedFor ? 'notActive' : 'nobodyThere';
}

/** Nobody was there to refuse them: the server lets nobody in before the call opens. The own clock may tell otherwise. */
export const isRefusedByNobody = ({ targetEndDate, unlockDate, joinInformation }: Door): boolean =>
  Boolean(targetEndDate && unlockDate) && joinInformation?.canAnswerJoinRequests === false;

export type JoinView =
  | 'loading'
  | 'retrying'
  | 'asking'
  | 'lobby'
  | 'denied'
  | 'over'
  /** The call was cancelled while somebody waited for it. */
  | 'cancelled'
  | 'notValid'
  | 'notFound'
  | 'notAuthorized'
  | 'failed'
  | 'unanswered';

export function viewOf({ call, error, request }: Omit<Join, 'acceptedRecording'>, now: number): JoinView {
  if (error?.status === 404) return call ? 'cancelled' : 'notFound';
  if (error?.status === 401) return 'notAuthorized';
  if (error) return 'failed';
  if (request === 'unanswered' || request === 'denied') return request;
  if (!call && request === 'deserted') return 'over';
  if (!call) return request === 'asking' || request === 'retrying' ? request : 'loading';
  if (!call.callID) return 'notValid';
  if (isOver(call, now)) return 'over';
  return 'lobby';
}

export const isTurnedAway = (view: JoinView): boolean =>
  !['loading', 'retrying', 'asking', 'lobby'].includes(view);

/** The call is recorded, or about to be, and who stands in its lobby has not agreed. */
export const needsConsent = ({ call, acceptedRecording }: Pick<Join, 'call' | 'acceptedRecording'>) =>
  call?.joinInformation?.isRecordingOrRequestingRecording === true && !acceptedRecording;

/** A guest goes by the address that this invitation was sent to; with the link for everybody, by their number. */
export function guestIdentity(
  typedName: string,
  { invitations }: Pick<InvitedCall, 'invitations'>,
  inviteID: string,
  serviceID: string | null,
): SocketIdentity {
  const own = invitations?.find((invitation) => invitation.inviteID === inviteID);
  const address = own?.user?.email || own?.email;
  return { id: address || serviceID, name: typedName.trim() || address || UNREGISTERED_NAME };
}

interface TimeLabel {
  text: string;
  severity: 'success' | 'error' | 'info';
  minutes?: number;
}

const MINUTE = 60_000;
const LATE = 10;

/** How far the call is. Its organizer may enter before it opens. */
export function timeLabelOf(
  call: Pick<
    InvitedCall,
    'isActive' | 'joinInformation' | 'owner' | 'unlockDate' | 'targetEndDate' | 'startDate' | 'participants'
  >,
  user: Visitor['user'],
  now: number,
): TimeLabel {
  const { isActive, joinInformation, unlockDate, targetEndDate, startDate, participants } = call;
  if (isActive && !joinInformation?.hasEnded) return { text: 'available', severity: 'success' };
  if (!unlockDate || (targetEndDate && Date.parse(targetEndDate) < now)) {
    return { text: 'ended', severity: 'error' };
  }
  if (Date.parse(unlockDate) >= now && !isOwner(call, user)) return { text: 'cantaccess', severity: 'error' };
  const sinceStart = now - Date.parse(startDate);
  const minutes = Math.floor(Math.abs(sinceStart) / MINUTE);
  // "In 1 minutes" and "in 0 minutes" are no times to wait for.
  if (sinceStart <= 0 && minutes > 1) return { text: 'startinminutes', severity: 'info', minutes };
  if (sinceStart <= 0 || minutes <= LATE || Number.isNaN(minutes))
    return { text: 'startshortly', severity: 'info' };
  return { text: participants?.length ? 'participantsleft' : 'noparticipants', severity: 'info' };
}
