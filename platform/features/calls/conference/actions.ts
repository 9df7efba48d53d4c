import type {
  ConferenceState,
  DeliveredAction,
  MediaContent,
  MediaType,
  Participant,
  SessionState,
} from '../../../../src/protocol/conference.ts';
import type { Party } from '../../../../src/protocol/connection.ts';
import { fieldsOf, textOf } from '../../../core/isRecord.ts';
import type { Sender } from '../../../core/presence.ts';
import type { StoredCall } from '../table.ts';
import { mute, showVideo, unmute, withSession } from './sessions.ts';
import {
  changeActive,
  isAnyoneSendingVideo,
  newParticipant,
  participantIn,
  place,
  without,
} from './state.ts';

/** As a client sent them. */
type Params = Record<string, unknown>;

/** One action as the server judges it. */
interface Act {
  sender: Sender;
  params: Params;
  /** Whom the action concerns, as far as the sender may act on them. */
  targets: string[];
  call: StoredCall;
  /** The sender was let into the call, and has not hung up since. */
  isAdmitted: boolean;
  /** So many were let in that no more guests come in by themselves. */
  isCrowded?: boolean;
  timestamp: string;
  /** For a new entry of the history. */
  entryID: string;
}

interface Outcome {
  state: ConferenceState;
  deliver?: { to: string; action: DeliveredAction }[];
  /** Who may enter the call from now on, and under which name. */
  admits?: Party;
}

type Rule = (state: ConferenceState, act: Act) => ConferenceState | Outcome;

const MEDIA_TYPES: unknown[] = ['audio', 'video'] satisfies MediaType[];
const CONTENTS: unknown[] = ['camera', 'screen', 'stream', 'microphone'] satisfies MediaContent[];

const isMediaType = (value: unknown): value is MediaType => MEDIA_TYPES.includes(value);
const isContent = (value: unknown): value is MediaContent => CONTENTS.includes(value);
const codecsOf = (value: unknown) =>
  Array.isArray(value) ? value.slice(0, MOST_CODECS).flatMap((name) => textOf(name, LONGEST_NAME) || []) : [];
const flags = (params: Params, ...names: (keyof SessionState)[]) =>
  Object.fromEntries(
    names.filter((name) => typeof params[name] === 'boolean').map((name) => [name, params[name]]),
  );

/** Everybody gets it with each entry: without an end, one member could keep the whole platform busy. */
const LONGEST_HISTORY = 200;
/** The same holds for those who wait: one link makes as many guests as somebody likes. */
const MOST_WAITING = 50;
const MOST_CODECS = 20;
/** Of a codec or a device. */
const LONGEST_NAME = 200;

function remember(state: ConferenceState, { sender: { id, name }, timestamp, entryID }: Act, action: string) {
  const entry = {
    id: entryID,
    user: { id, name },
    action: { name: action, params: {}, timestamp },
    isHidden: false,
  };
  return { ...state, history: [...state.history, entry].slice(-LONGEST_HISTORY) };
}

/** A rule about one of the sender's own media sessions. */
const ownSession =
  (change: (params: Params) => Partial<SessionState>): Rule =>
  (state, { sender, params }) => {
    const { type } = params;
    if (!isMediaType(type)) return state;
    return changeActive(state, [sender.id], (member) => withSession(member, type, change(params)));
  };

const own =
  (change: (member: Participant, params: Params) => Participant): Rule =>
  (state, { sender, params }) =>
    changeActive(state, [sender.id], (member) => change(member, params));

function answerJoin(state: ConferenceState, { id, name }: Party, isAllowedToJoin: boolean): Outcome {
  const params = { isAllowedToJoin, isAnyoneSendingVideo: isAnyoneSendingVideo(state) };
  return {
    state,
    deliver: [{ to: id, action: { name: 'join_response', params } }],
    admits: isAllowedToJoin ? { id, name } : undefined,
  };
}

function stopWaiting(state: ConferenceState, { sender }: Act) {
  return participantIn(state, 'waitingArea', sender.id) ? without(state, sender.id) : state;
}

/** What each action does to the state. An action that isn't here changes nothing. */
const RULES: Record<string, Rule> = {
  join_request(state, { sender, params, call, isAdmitted, isCrowded }) {
    if (params.inviteID !== call.defaultInvitationID) return answerJoin(state, sender, false);
    const isCalled = Boolean(sender.serviceId) && sender.serviceId === call.calledServiceID;
    if (sender.user || isCalled || isAdmitted || (state.waitingArea.isAutoAllowing && !isCrowded)) {
      return answerJoin(state, sender, true);
    }
    if (participantIn(state, 'waitingArea', sender.id)) return state;
    if (state.waitingArea.participants.length >= MOST_WAITING) return answerJoin(state, sender, false);
    return place(state, 'waitingArea', newParticipant(state, sender, { isLoggedIn: false, isOwner: false }));
  },

  join_response(state, { params, targets: [id = ''] }) {
    const guest = participantIn(state, 'waitingArea', id);
    return guest ? answerJoin(without(state, id), guest, params.isAllowedToJoin === true) : state;
  },

  join_cancel: stopWaiting,

  join_auto_allow(state, { params }) {
    const isAutoAllowing = params.isAllowedToAutoJoin === true;
    return { ...state, waitingArea: { ...state.waitingArea, isAutoAllowing } };
  },

  join(state, act) {
    const { sender, params, call, isAdmitted } = act;
    if (!isAdmitted) return state;
    const { isAudioMuted, isVideoMuted, videoCodecs } = fieldsOf(params.preferences);
    const fresh = newParticipant(without(state, sender.id), sender, {
      isLoggedIn: Boolean(sender.user),
      isOwner: sender.id === call.owner.email,
    });
    const known =
      participantIn(state, 'absentArea', sender.id) ?? participantIn(state, 'activeArea', sender.id);
    const metadata = {
      ...fresh.live.metadata,
      color: known?.live.metadata.color ?? fresh.live.metadata.color,
    };
    const capabilities = { canUseFlashlight: fieldsOf(params.capabilities).canUseFlashlight === true };
    const member: Participant = {
      ...fresh,
      capabilities,
      persistences: known?.persistences ?? fresh.persistences,
      live: { ...fresh.live, metadata, capabilities },
    };
    const hearing = withSession(member, 'audio', {
      send: true,
      muted: isAudioMuted === true,
      content: 'microphone',
    });
    const placed = place(state, 'activeArea', hearing);
    // A client that lost its state joins again without having left.
    const joined = participantIn(state, 'activeArea', sender.id) ? placed : remember(placed, act, 'join');
    return isVideoMuted === false && !isAnyoneSendingVideo(joined)
      ? showVideo(joined, sender.id, 'camera', codecsOf(videoCodecs))
      : joined;
  },

  hang_up(state, act) {
    const member = participantIn(state, 'activeArea', act.sender.id);
    if (!member) return stopWaiting(state, act);
    return remember(place(state, 'absentArea', { ...member, isTimedOut: false }), act, 'hang_up');
  },

  timeout(state, { sender, params, isAdmitted }) {
    const isTimedOut = params.isTimedOut === true;
    const absent = participantIn(state, 'absentArea', sender.id);
    // The line was gone for so long that the others took the member for gone.
    if (absent && isAdmitted && !isTimedOut) return place(state, 'activeArea', { ...absent, isTimedOut });
    return changeActive(state, [sender.id], (member) => ({ ...member, isTimedOut }));
  },

  mute_session(state, { sender, params: { type }, targets }) {
    if (!isMediaType(type)) return state;
    const action: DeliveredAction = {
      name: 'notification',
      params: { id: 'REMOTE_MIC_MUTED', textParams: { '${0}': sender.name }, originId: sender.id },
    };
    const others = type === 'audio' ? targets.filter((id) => id !== sender.id) : [];
    return { state: mute(state, targets, type), deliver: others.map((to) => ({ to, action })) };
  },

  unmute_session(state, { sender, params: { type, content, codecs } }) {
    if (!isMediaType(type) || !isContent(content)) return state;
    return unmute(state, sender.id, type, content, codecsOf(codecs));
  },

  muted_session: ownSession(() => ({ inProgress: false })),
  unmuted_session: ownSession(() => ({ inProgress: false })),
  couple_session: ownSession(() => ({ isDecoupled: false })),
  decouple_session: ownSession(() => ({ isDecoupled: true })),

  updated_session: ownSession((params) => ({
    ...flags(params, 'isConnected', 'thresholdReached'),
    // A report never opens anything: it may have crossed somebody's mute.
    ...(params.muted === true && { muted: true }),
    ...(typeof params.error === 'boolean' && { inError: params.error }),
    ...(params.isConnected === false && { inProgress: false }),
  })),

  change_capabilities: own((member, { capabilities }) => {
    const known = { canUseFlashlight: fieldsOf(capabilities).canUseFlashlight === true };
    return { ...member, capabilities: known, live: { ...member.live, capabilities: known } };
  }),

  change_device(state, { sender, params, targets }) {
    const { type, deviceId } = params;
    if (!isMediaType(type)) return state;
    if (targets.includes(sender.id)) {
      return changeActive(state, [sender.id], (member) =>
        withMetadata(member, {
          devices: { ...member.live.metadata.devices, [type]: textOf(deviceId, LONGEST_NAME) },
        }),
      );
    }
    if (!isContent(params.content)) return state;
    const action: DeliveredAction = {
      name: 'change_device',
      params: {
        type,
        content: params.content,
        deviceId: textOf(deviceId, LONGEST_NAME),
        label: textOf(params.label, LONGEST_NAME),
        originId: sender.id,
      },
    };
    return { state, deliver: targets.map((to) => ({ to, action })) };
  },

  flashlight: (state, { params, targets }) =>
    changeActive(state, targets, (member) => withMetadata(member, { flashlight: params.on === true })),
};

function withMetadata(member: Participant, change: Partial<Participant['live']['metadata']>): Participant {
  return { ...member, live: { ...member.live, metadata: { ...member.live.metadata, ...change } } };
}

export function apply(state: ConferenceState, name: string, act: Act): Outcome {
  const rule = Object.hasOwn(RULES, name) ? RULES[name] : undefined;
  if (!rule || act.targets.length === 0) return { state };
  const result = rule(state, act);
  return 'state' in result ? result : { state: result };
}
