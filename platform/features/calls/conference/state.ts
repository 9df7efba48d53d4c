import type {
  ConferenceState,
  Participant,
  ParticipantRole,
  SessionState,
} from '../../../../src/protocol/conference.ts';
import type { Party } from '../../../../src/protocol/connection.ts';
import type { JoinInformation } from '../../../../src/protocol/sessions.ts';
import { isEarly, isOver, typeOf } from '../plan.ts';
import type { StoredCall } from '../table.ts';
import { skillsOf } from './skills.ts';

const COLORS = [
  '#1e88e5',
  '#d81b60',
  '#43a047',
  '#fb8c00',
  '#8e24aa',
  '#00897b',
  '#e53935',
  '#3949ab',
  '#7cb342',
  '#6d4c41',
];

const SESSION: SessionState = {
  send: false,
  receive: true,
  muted: true,
  content: 'none',
  codecs: [],
  isConnected: false,
  inProgress: false,
  inError: false,
  isDecoupled: false,
  thresholdReached: false,
};

export function newConference(
  call: Pick<StoredCall, '_id' | 'defaultInvitationID' | 'title' | 'description' | 'tags' | 'plan'>,
  rooms: { audio: number; video: number },
  time: number,
): ConferenceState {
  const { title, description, tags, plan } = call;
  const isAutoAllowing = plan !== undefined && !plan.waitingArea && !plan.trainingCall;
  return {
    callID: call._id,
    inviteID: call.defaultInvitationID,
    type: typeOf(call),
    time,
    hasEnded: false,
    encryptionEnabled: true,
    sip: { rooms },
    activeArea: { features: [], participants: [], ar: null },
    waitingArea: { isActive: true, isAutoAllowing, participants: [] },
    absentArea: { isActive: true, participants: [] },
    history: [],
    information: { title, description, tags },
  };
}

export function newParticipant(
  state: ConferenceState,
  { id, name }: Party,
  { isLoggedIn, role }: { isLoggedIn: boolean; role: ParticipantRole },
): Participant {
  const everybody = [...state.activeArea.participants, ...state.absentArea.participants];
  const taken = everybody.map((other) => other.live.metadata.color);
  const color = COLORS.find((free) => !taken.includes(free)) ?? COLORS[everybody.length % COLORS.length]!;
  return {
    id,
    name,
    isLoggedIn,
    isTimedOut: false,
    roles: [role],
    skills: skillsOf({ role, isLoggedIn, type: state.type }),
    capabilities: { canUseFlashlight: false },
    persistences: { lastSeenChatMessage: 0 },
    live: {
      audio: SESSION,
      video: SESSION,
      capabilities: { canUseFlashlight: false },
      files: [],
      features: [],
      metadata: {
        hand: false,
        color,
        flashlight: false,
        isRecording: false,
        isRequestingRecording: false,
        mustAcceptRecording: false,
        soundMuted: false,
        devices: { audio: '', video: '' },
      },
    },
  };
}

type Area = 'activeArea' | 'waitingArea' | 'absentArea';

export const participantIn = (state: ConferenceState, area: Area, id: string) =>
  state[area].participants.find((participant) => participant.id === id);

/** The state with this list of participants in an area. */
export function withParticipants(state: ConferenceState, area: Area, participants: Participant[]) {
  return { ...state, [area]: { ...state[area], participants } };
}

/** Takes a participant out of every area. */
export function without(state: ConferenceState, id: string): ConferenceState {
  const areas: Area[] = ['activeArea', 'waitingArea', 'absentArea'];
  return areas.reduce((next, area) => {
    const others = next[area].participants.filter((participant) => participant.id !== id);
    return others.length === next[area].participants.length ? next : withParticipants(next, area, others);
  }, state);
}

/** Moves a participant to the end of an area. */
export function place(state: ConferenceState, area: Area, participant: Participant) {
  const next = without(state, participant.id);
  return withParticipants(next, area, [...next[area].participants, participant]);
}

export function changeActive(
  state: ConferenceState,
  ids: string[],
  change: (participant: Participant) => Participant,
) {
  const participants = state.activeArea.participants.map((participant) =>
    ids.includes(participant.id) ? change(participant) : participant,
  );
  return withParticipants(state, 'activeArea', participants);
}

export function withAbsent(state: ConferenceState, id: string, change: Partial<Participant>) {
  if (!participantIn(state, 'absentArea', id)) return state;
  const participants = state.absentArea.participants.map((participant) =>
    participant.id === id ? { ...participant, ...change } : participant,
  );
  return withParticipants(state, 'absentArea', participants);
}

export const withMetadata = (
  member: Participant,
  change: Partial<Participant['live']['metadata']>,
): Participant => ({
  ...member,
  live: { ...member.live, metadata: { ...member.live.metadata, ...change } },
});

export const isAnyoneSendingVideo = (state: ConferenceState) =>
  state.activeArea.participants.some(({ live }) => live.video.send);

/**
 * The media rooms of the call that are open to this person. There are none for somebody who isn't in the list of
 * members, or still has to agree to a recording.
 */
export function roomsFor(state: ConferenceState, id: string): string[] {
  const member = participantIn(state, 'activeArea', id);
  return member && !member.live.metadata.mustAcceptRecording
    ? Object.values(state.sip.rooms).map(String)
    : [];
}

/** Whether a member is there who may let others in. */
export const canAnybodyAnswer = ({ activeArea }: ConferenceState) =>
  activeArea.participants.some(({ skills, isTimedOut }) => skills.join_response && !isTimedOut);

/** What somebody about to join sees of the call. */
export function joinInformation(
  state: ConferenceState | undefined,
  call: StoredCall,
  now: number,
): JoinInformation {
  const present = state?.activeArea.participants ?? [];
  return {
    calledServiceID: call.calledServiceID,
    numParticipants: present.length,
    hasEnded: present.length === 0 && isOver(call, now),
    hasSender: present.some(({ live }) => live.video.send),
    canAnswerJoinRequests:
      state !== undefined &&
      (canAnybodyAnswer(state) || (state.waitingArea.isAutoAllowing === true && !isEarly(call, now))),
    isRecordingOrRequestingRecording: present.some(
      ({ live }) => live.metadata.isRecording || live.metadata.isRequestingRecording,
    ),
  };
}
