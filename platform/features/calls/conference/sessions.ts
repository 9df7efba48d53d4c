import type {
  ConferenceState,
  MediaContent,
  MediaType,
  Participant,
  SessionState,
} from '../../../../src/protocol/conference.ts';
import { changeActive } from './state.ts';

export function withSession(
  participant: Participant,
  type: MediaType,
  change: Partial<SessionState>,
): Participant {
  const session = { ...participant.live[type], ...change };
  return { ...participant, live: { ...participant.live, [type]: session } };
}

/** Who doesn't send a picture stays connected to the room: only so can they show theirs later. */
const WATCHING: Partial<SessionState> = {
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
    return participant.live.video.send ? withSession(participant, 'video', WATCHING) : participant;
  });
  return { ...state, activeArea: { ...state.activeArea, participants } };
}

export function unmute(
  state: ConferenceState,
  id: string,
  type: MediaType,
  content: MediaContent,
  codecs: string[],
) {
  if (type === 'video') return showVideo(state, id, content, codecs);
  return changeActive(state, [id], (member) =>
    withSession(member, 'audio', { send: true, receive: true, muted: false, content }),
  );
}

export function mute(state: ConferenceState, ids: string[], type: MediaType) {
  return changeActive(state, ids, (member) =>
    withSession(member, type, {
      ...(type === 'video' ? WATCHING : { muted: true }),
      // The client confirms with its session; without one there is nothing to wait for.
      inProgress: member.live[type].isConnected && !member.live[type].muted,
    }),
  );
}
