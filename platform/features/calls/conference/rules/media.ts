/*
 * Keeps the audio and video sessions of the members in the state. Muting and unmuting change what
 * a session should do, and the clients report back on their own sessions, which ends the wait
 * marked by `inProgress`. Video goes through one function that makes a single member the sender
 * and sets whoever sent before to watching. Audio has no such limit, so each member's sound
 * changes by itself.
 */
import type {
  ConferenceState,
  MediaContent,
  MediaType,
  Participant,
  SessionState,
} from '../../../../../src/protocol/conference.ts';
import { hasPermission } from '../../../../../src/shared/rules/permissions.ts';
import { textOf } from '../../../../core/fieldsOf.ts';
import { changeActive } from '../state.ts';
import { closeArOfOthers } from './features.ts';
import { bySkill, LONGEST_NAME, notify, oneself, type Params, type Rule, type Rules } from './rule.ts';

/**
 * The list is typed as unknown so that `includes` takes whatever a client sent, while `satisfies`
 * still has the compiler check the entries.
 */
const MEDIA_TYPES: unknown[] = ['audio', 'video'] satisfies MediaType[];
const CONTENTS: unknown[] = ['camera', 'screen', 'stream', 'microphone'] satisfies MediaContent[];
const MOST_NAMES = 20;

export const isMediaType = (value: unknown): value is MediaType => MEDIA_TYPES.includes(value);
export const isContent = (value: unknown): value is MediaContent => CONTENTS.includes(value);

/** A short list of names, such as codecs. */
export const namesOf = (value: unknown) =>
  Array.isArray(value) ? value.slice(0, MOST_NAMES).flatMap((name) => textOf(name, LONGEST_NAME) || []) : [];

/**
 * A screen takes a skill of its own; any other content falls under `claim_session`. The member is
 * both actor and target, since it is about their own picture.
 */
export const mayShow = (member: Participant, content: unknown) =>
  hasPermission(content === 'screen' ? 'share_screen' : 'claim_session', member, member);

/**
 * Fields that `change` doesn't name keep their value, which is how a connection outlasts a mute.
 */
export function withSession(
  participant: Participant,
  type: MediaType,
  change: Partial<SessionState>,
): Participant {
  const session = { ...participant.live[type], ...change };
  return { ...participant, live: { ...participant.live, [type]: session } };
}

/** The video session of a member who doesn't show a picture. It stays connected, so that they can show one later. */
export const WATCHING: Partial<SessionState> = {
  send: false,
  receive: true,
  muted: true,
  content: 'none',
  codecs: [],
};

/** One member at a time shows a picture; all others watch. */
export function showVideo(state: ConferenceState, id: string, content: MediaContent, codecs: string[]) {
  const shown = { send: true, receive: false, muted: false, content, codecs };
  const participants = state.activeArea.participants.map((participant) => {
    if (participant.id === id) return withSession(participant, 'video', shown);
    // Only a member who was sending is reset. Those who watch already keep the same object, and
    // nobody's audio is touched.
    return participant.live.video.send ? withSession(participant, 'video', WATCHING) : participant;
  });
  return { ...state, activeArea: { ...state.activeArea, participants } };
}

function unmute(
  state: ConferenceState,
  id: string,
  type: MediaType,
  content: MediaContent,
  codecs: string[],
) {
  // Video can't be changed for one member alone, because the former sender has to stop in the same
  // state.
  if (type === 'video') return showVideo(state, id, content, codecs);
  return changeActive(state, [id], (member) =>
    withSession(member, 'audio', { send: true, receive: true, muted: false, content }),
  );
}

function mute(state: ConferenceState, ids: string[], type: MediaType) {
  // `member` is still the session from before the change. Connected and unmuted gives `inProgress:
  // true`, until `muted_session` or a lost connection is reported; a member who was muted already
  // gets false.
  return changeActive(state, ids, (member) =>
    withSession(member, type, {
      ...(type === 'video' ? WATCHING : { muted: true }),
      // The client confirms with its session; without one there is nothing to wait for.
      inProgress: member.live[type].isConnected && !member.live[type].muted,
    }),
  );
}

/**
 * Fields that are missing or not boolean are left out rather than set to undefined, which would
 * overwrite the stored value when the session is merged.
 */
const flags = (params: Params, ...names: (keyof SessionState)[]) =>
  Object.fromEntries(
    names.filter((name) => typeof params[name] === 'boolean').map((name) => [name, params[name]]),
  );

/** The rule for a member's report on one of their own media sessions. */
const report = (change: (params: Params) => Partial<SessionState>): Rule => ({
  may: oneself,
  // The change lands on the sender's own session, whatever targets came with the message.
  does(state, { sender, params }) {
    const { type } = params;
    if (!isMediaType(type)) return state;
    return changeActive(state, [sender.id], (member) => withSession(member, type, change(params)));
  },
});

export const mediaRules: Rules = {
  mute_session: {
    may: bySkill('mute_session'),
    does(state, { sender, params: { type }, targets }) {
      if (!isMediaType(type)) return state;
      // This is read from the state before the mute, since afterwards all targets are muted. Of
      // three targets with one muted already, two are told.
      const heard = state.activeArea.participants.filter(
        ({ id, live }) => targets.includes(id) && !live.audio.muted,
      );
      // Muting video tells nobody through this notice, which is about the microphone.
      const told = type === 'audio' ? heard.map(({ id }) => id) : [];
      return notify(mute(state, targets, type), { sender, targets: told }, 'REMOTE_MIC_MUTED');
    },
  },

  unmute_session: {
    // Nobody can unmute another, and a member who still has to accept the recording can't unmute
    // at all. The content matters for video only.
    may: (actor, target, { type, content }) =>
      actor.id === target.id &&
      !actor.live.metadata.mustAcceptRecording &&
      hasPermission('unmute_session', actor, actor) &&
      (type !== 'video' || mayShow(actor, content)),
    does(state, { sender, params: { type, content, codecs }, memory }) {
      if (!isMediaType(type) || !isContent(content)) return state;
      // AR that somebody else opened is closed first, as the picture now passes to the sender. If
      // the sender opened it, it stays.
      const before = type === 'video' ? closeArOfOthers(state, memory, sender.id) : state;
      return unmute(before, sender.id, type, content, namesOf(codecs));
    },
  },

  muted_session: report(() => ({ inProgress: false })),
  unmuted_session: report(() => ({ inProgress: false })),
  couple_session: report(() => ({ isDecoupled: false })),
  decouple_session: report(() => ({ isDecoupled: true })),

  updated_session: report((params) => ({
    ...flags(params, 'isConnected', 'thresholdReached'),
    // A report can't unmute: it may have been sent just before somebody muted this member.
    ...(params.muted === true && { muted: true }),
    ...(typeof params.error === 'boolean' && { inError: params.error }),
    ...(params.isConnected === false && { inProgress: false }),
  })),
};
