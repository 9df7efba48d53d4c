import type {
  ConferenceState,
  MediaType,
  Participant,
  RemoteAccessData,
  SessionState,
  StateComplete,
  StatePartial,
} from '../../../protocol/conference.ts';
import { isRecord } from '../../../shared/checks/isRecord.ts';
import { slice } from '../../app/store/slice.ts';

/** The conference as the server last told it. */
interface MirroredCall extends ConferenceState {
  /** Null until the first complete state. */
  version: number | null;
}

/** The devices of another member: all of them once that member granted access, otherwise their quality at most. */
export type RemoteAccess = Partial<RemoteAccessData> & { hasAccess?: boolean };

export interface ConferenceSlice {
  call: MirroredCall;
  /** This client's own record; its `id` is empty outside a conference. */
  currentParticipant: Participant;
  /** What a frame beside the conference's is told of this client's role. */
  isRestricted?: boolean;
  /** This client's sessions that were lost or can't be made, until their media flow. */
  interrupted?: Partial<Record<MediaType, boolean>>;
  /** The person has hung up, and a recording is still being written. */
  isLeaving?: boolean;
  openProblemReportDialog?: boolean;
  /** The ids of the members whom this member allowed to change their devices. */
  remoteAccessList: string[];
  cache: { remoteaccess: Partial<Record<string, RemoteAccess>> };
}

export type ConferenceInformation = Partial<Pick<ConferenceState, 'callID' | 'inviteID'>> &
  Pick<ConferenceSlice, 'isRestricted'>;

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
  remoteAccessList: [],
  cache: { remoteaccess: {} },
};

/** Fills in the lists and records of `shape` that `value` lacks; what is whole stays the same object. */
function whole<Value>(value: Value, shape: unknown): Value;
function whole(value: unknown, shape: unknown): unknown {
  if (Array.isArray(shape)) {
    if (!Array.isArray(value)) return [];
    const entries = Array.from(value, (entry) => whole(entry, shape[0]));
    return entries.every((entry, index) => entry === value[index]) ? value : entries;
  }
  if (!isRecord(shape)) return value;
  return Object.entries(shape).reduce(
    (filled, [key, inner]) => {
      const field = whole(filled[key], inner);
      return field === filled[key] ? filled : { ...filled, [key]: field };
    },
    isRecord(value) ? value : {},
  );
}

const area = { participants: [initialConference.currentParticipant] };
/** The first entry of a list stands for all of them. */
const CALL_SHAPE = {
  ...initialConference.call,
  activeArea: { ...area, features: [{}] },
  waitingArea: area,
  absentArea: area,
  history: [{ user: {}, action: { params: {} } }],
};

/** A copy with `value` at the dotted `path`; what lies beside the path stays the same object. */
export function setByPath<Target extends object>(target: Target, path: string, value: unknown): Target {
  const [key = '', ...rest] = path.split('.');
  const inner: unknown = Object.hasOwn(target, key) ? target[key as keyof Target] : undefined;
  const next = rest.length ? setByPath(inner ?? {}, rest.join('.'), value) : value;
  return Object.assign(Array.isArray(target) ? [...target] : { ...target }, { [key]: next }) as Target;
}

/** This client's record within `call`. When a state lacks it, the former record stays. */
const mergeCurrentParticipant = (held: Participant, call: ConferenceState, ownIds: string[]): Participant => {
  const { participants } = call.activeArea;
  // `ownIds` begins with the surest id. While the member found by it is away, a less sure id could only find somebody
  // else.
  const asSure = ownIds.slice(0, ownIds.indexOf(held.id) + 1 || undefined);
  const own = asSure.flatMap((ownId) => participants.find(({ id }) => id === ownId) ?? []);
  return own[0] ?? held;
};

function withCall(state: ConferenceSlice, told: MirroredCall, ownIds: string[]): ConferenceSlice {
  const call = whole(told, CALL_SHAPE);
  return {
    ...state,
    call,
    currentParticipant: mergeCurrentParticipant(state.currentParticipant, call, ownIds),
  };
}

const withRemoteAccess = (state: ConferenceSlice, id: string, entry: RemoteAccess): ConferenceSlice => ({
  ...state,
  cache: { remoteaccess: { ...state.cache.remoteaccess, [id]: entry } },
});

const DECOUPLED = { isDecoupled: true, send: false, receive: false };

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
    { callID, inviteID, isRestricted }: ConferenceInformation,
  ) => ({
    ...state,
    isRestricted,
    call: { ...state.call, callID: callID || state.call.callID, inviteID: inviteID || state.call.inviteID },
  }),
  'CONFERENCE/CONFERENCE_STATE_COMPLETE': (
    state,
    { version, state: call, ownIds }: StateComplete & { ownIds: string[] },
  ) => withCall(state, { ...call, version }, ownIds),
  'CONFERENCE/CONFERENCE_STATE_PARTIAL': (
    state,
    { version, stateUpdates, ownIds }: StatePartial & { ownIds: string[] },
  ) => {
    const call = stateUpdates.reduce((next, { path, value }) => setByPath(next, path, value), state.call);
    return withCall(state, { ...call, version }, ownIds);
  },
  'CONFERENCE/CONFERENCE_RESET': () => initialConference,
  'CONFERENCE/CONFERENCE_LOCAL_INTERRUPTION': (state, change: ConferenceSlice['interrupted']) => ({
    ...state,
    interrupted: { ...state.interrupted, ...change },
  }),
  'CONFERENCE/CONFERENCE_LOCAL_COUPLE': (state) =>
    withSessions(state, { isDecoupled: false, send: false, receive: true }),
  'CONFERENCE/CONFERENCE_LOCAL_DECOUPLE': (state) => withSessions(state, DECOUPLED),
  'CONFERENCE/CONFERENCE_LOCAL_LEAVE': (state) => ({ ...withSessions(state, DECOUPLED), isLeaving: true }),
  'CONFERENCE/CONFERENCE_LOCAL_GRANT': (state, { id, isGranted }: { id: string; isGranted: boolean }) => ({
    ...state,
    remoteAccessList: [...state.remoteAccessList.filter((other) => other !== id), ...(isGranted ? [id] : [])],
  }),
  'CONFERENCE/CONFERENCE_PROBLEM_REPORT_TOGGLE': (state, openProblemReportDialog: boolean) => ({
    ...state,
    openProblemReportDialog,
  }),
  'CONFERENCE/CONFERENCE_CACHE_REMOTEACCESS': (state, { id, data }: { id: string; data: RemoteAccessData }) =>
    withRemoteAccess(state, id, { ...whole(data, { audio: [{}], video: [{}] }), hasAccess: true }),
  'CONFERENCE/CONFERENCE_DECACHE_REMOTEACCESS': (state, { id }: { id: string }) =>
    withRemoteAccess(state, id, {
      connectionQuality: state.cache.remoteaccess[id]?.connectionQuality,
      hasAccess: false,
    }),
  'CONFERENCE/CONFERENCE_CACHE_REMOTEQUALITY': (
    state,
    { id, qualityType }: { id: string; qualityType: string },
  ) => withRemoteAccess(state, id, { connectionQuality: qualityType }),
  'CONFERENCE/CONFERENCE_CACHE_REMOTEACCESS_CLEAR': (state, { id }: { id: string }) =>
    withRemoteAccess(state, id, { hasAccess: false }),
});
