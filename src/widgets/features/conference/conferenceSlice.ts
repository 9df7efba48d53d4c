import type {
  ConferenceState,
  MediaType,
  Participant,
  SessionState,
  StateComplete,
  StatePartial,
} from '../../../protocol/conference.ts';
import { slice } from '../../app/slice.ts';
import type { SocketIdentity } from '../../app/userSlice.ts';

/** The conference as the server last told it. */
interface MirroredCall extends ConferenceState {
  /** Null until the first complete state. */
  version: number | null;
}

export interface ConferenceSlice {
  call: MirroredCall;
  /** This client's own record; its `id` is empty outside a conference. */
  currentParticipant: Participant;
  /** The own sessions that were lost or can't be made, until their media flow. */
  interrupted?: Partial<Record<MediaType, boolean>>;
}

const noSession: SessionState = {
  send: false,
  receive: false,
  muted: false,
  content: 'none',
  isConnected: false,
  inProgress: false,
  inError: false,
};

export const initialConference: ConferenceSlice = {
  call: {
    version: null,
    callID: '',
    inviteID: '',
    sip: { rooms: { audio: 0, video: 0 } },
    activeArea: { features: [], participants: [] },
    waitingArea: { isActive: false, participants: [] },
    absentArea: { isActive: true, participants: [] },
    history: [],
    information: { title: '', description: '', tags: [] },
  },
  currentParticipant: {
    id: '',
    name: '',
    isLoggedIn: false,
    roles: [],
    skills: {},
    persistences: { lastSeenChatMessage: 0 },
    live: {
      audio: noSession,
      video: noSession,
      files: [],
      features: [],
      metadata: {
        hand: false,
        color: '#000000',
        flashlight: false,
        isRecording: false,
        isRequestingRecording: false,
        devices: { audio: '', video: '' },
      },
    },
  },
};

/** A copy with `value` at the dotted `path`; what lies beside the path stays the same object. */
function setByPath<Target extends object>(target: Target, path: string, value: unknown): Target {
  const [key = '', ...rest] = path.split('.');
  const inner: unknown = Object.hasOwn(target, key) ? target[key as keyof Target] : undefined;
  const next = rest.length ? setByPath(inner ?? {}, rest.join('.'), value) : value;
  return Object.assign(Array.isArray(target) ? [...target] : { ...target }, { [key]: next }) as Target;
}

/** The own record within `call`; a state that leaves this client out doesn't take it away. */
const ownRecord = (held: Participant, call: ConferenceState, { id }: SocketIdentity): Participant =>
  (id && call.activeArea.participants.find((participant) => participant.id === id)) || held;

function withSessions(state: ConferenceSlice, change: Partial<SessionState>): ConferenceSlice {
  const { currentParticipant: me } = state;
  const changed = (type: MediaType) => ({ ...me.live[type], ...change });
  return {
    ...state,
    currentParticipant: { ...me, live: { ...me.live, audio: changed('audio'), video: changed('video') } },
  };
}

export const conferenceSlice = slice('conference', initialConference, {
  'CONFERENCE/CONFERENCE_INFORMATION': (
    state,
    { callID, inviteID }: Partial<Pick<ConferenceState, 'callID' | 'inviteID'>>,
  ) => ({
    ...state,
    call: { ...state.call, callID: callID || state.call.callID, inviteID: inviteID || state.call.inviteID },
  }),
  'CONFERENCE/CONFERENCE_STATE_COMPLETE': (
    state,
    { version, state: call, socketUser }: StateComplete & { socketUser: SocketIdentity },
  ) => ({
    ...state,
    call: { ...call, version },
    currentParticipant: ownRecord(state.currentParticipant, call, socketUser),
  }),
  'CONFERENCE/CONFERENCE_STATE_PARTIAL': (
    state,
    { version, stateUpdates, socketUser }: StatePartial & { socketUser: SocketIdentity },
  ) => {
    const call = stateUpdates.reduce((next, { path, value }) => setByPath(next, path, value), state.call);
    return {
      ...state,
      call: { ...call, version },
      currentParticipant: ownRecord(state.currentParticipant, call, socketUser),
    };
  },
  'CONFERENCE/CONFERENCE_RESET': () => initialConference,
  'CONFERENCE/CONFERENCE_LOCAL_INTERRUPTION': (state, change: ConferenceSlice['interrupted']) => ({
    ...state,
    interrupted: { ...state.interrupted, ...change },
  }),
  'CONFERENCE/CONFERENCE_LOCAL_COUPLE': (state) =>
    withSessions(state, { isDecoupled: false, send: false, receive: true }),
  'CONFERENCE/CONFERENCE_LOCAL_DECOUPLE': (state) =>
    withSessions(state, { isDecoupled: true, send: false, receive: false }),
});
