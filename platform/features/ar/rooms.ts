/*
 * Keeps the shared AR state of each call and passes changes on to the participants. Messages find
 * their room through `roomFor`, the rules work out the next state, and `change` stores it and
 * sends the differences. The conference has the last word: when it changes, the room drops members
 * who left, or ends if the feature was closed or the one who runs the view stopped sending video.
 */
import type { ArResponse, ArState } from '../../../src/protocol/ar.ts';
import { fieldsOf, textOf } from '../../core/fieldsOf.ts';
import type { LiveFamily } from '../../core/live.ts';
import { changes } from '../calls/conference/changes.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import { memberOf, type Conference } from '../calls/conference/memory.ts';
import { participantIn } from '../calls/conference/state.ts';
import { afterAction, NO_AR } from './rules.ts';

const LONGEST_DEVICE = 100;

/**
 * The state is replaced, not altered in place, so the old and the new one can be compared.
 * `version` begins at 1 and grows by one with each change sent.
 */
interface Room {
  id: string;
  conference: Conference;
  state: ArState;
  version: number;
}

const openRoomID = ({ state }: Conference) =>
  state.hasEnded ? undefined : state.activeArea.ar?.data?.arStateID;

const sendsVideo = ({ state }: Conference, id: string) =>
  Boolean(participantIn(state, 'activeArea', id)?.live.video.send);

/** The AR state of a call: a room that lives as long as the feature is open, for the members of that call. */
export const arRooms: LiveFamily = (live, { presence, service }) => {
  const conferences = service(createConferences);
  /** The AR rooms, by call. */
  const rooms = new Map<string, Room>();

  // Finds the room only for members in the active area of a call that has this room open. It is
  // created at the first request, whichever kind that is.
  function roomFor(memberID: string, roomID: unknown): Room | undefined {
    const conference = conferences
      .withMember(memberID)
      .find((one) => openRoomID(one) === roomID && participantIn(one.state, 'activeArea', memberID));
    // The type check matters: a message without a room ID would equal the undefined ID of a call
    // where AR isn't open.
    if (!conference || typeof roomID !== 'string') return undefined;
    const room = rooms.get(conference.callID) ?? { id: roomID, conference, state: NO_AR, version: 1 };
    rooms.set(conference.callID, room);
    return room;
  }

  function change(room: Room, after: ArState) {
    const before = room.state;
    const stateUpdates = changes(before, after).map(({ path, value }) => ({ path, valueNew: value }));
    // A refused action comes back as the same state, so it neither raises the version nor sends
    // anything.
    if (stateUpdates.length === 0) return;
    room.state = after;
    const partial = { version: ++room.version, stateUpdates };
    // Goes by the participants after the change, so whoever has just been removed hears nothing
    // more.
    for (const { id } of after.participants) {
      // A participant who joins with this change gets the whole state instead.
      if (before.participants.some((was) => was.id === id))
        presence.send(id, 'arState:state-partial', partial);
    }
  }

  function tell({ state }: Room, name: ArResponse['name']) {
    for (const { id } of state.participants)
      presence.send(id, 'arState:action-response', { name, params: {} });
  }

  function end(room: Room) {
    // `state` is taken before the reset below, which clears `activeParticipant`. It is still
    // needed to close the feature.
    const { conference, state } = room;
    // Comes first: closing the feature changes the conference, and the listener below must then
    // find no room to end again.
    rooms.delete(conference.callID);
    // The participants stay in the final state, because `change` and `tell` send only to those
    // listed there.
    change(room, { ...NO_AR, participants: state.participants, hasEnded: true });
    tell(room, 'stopped_ar');
    // While the feature is open, the server gives the member who sends the video neither sound nor picture.
    const id = state.activeParticipant?.id;
    // The feature is closed only if this very room is still open in the call, not when the call
    // has ended or another room has taken its place.
    if (id && openRoomID(conference) === room.id) {
      conferences.act(conference, { id, name: id }, 'feature', { feature: 'ar', open: false });
    }
  }

  conferences.onChange(({ _id }) => {
    const room = rooms.get(_id);
    if (!room) return;
    const { conference, state } = room;
    const runner = state.activeParticipant?.id;
    // A room where nobody runs the view yet stays open. Someone who left the call no longer counts
    // as sending video, so their departure ends it too.
    if (openRoomID(conference) !== room.id || (runner && !sendsVideo(conference, runner))) return end(room);
    const participants = state.participants.filter(({ id }) =>
      participantIn(conference.state, 'activeArea', id),
    );
    change(room, { ...state, participants });
  });

  live.known('arState:join-request', ({ roomID, activeParticipant }, { id }, client) => {
    const room = roomFor(id, roomID);
    if (!room) return;
    const { conference, state } = room;
    const named = fieldsOf(activeParticipant);
    // The role goes to the first who names their own ID and sends the video. Joining again can
    // still gain it, but can't take it from somebody.
    const runsView = !state.activeParticipant && named.id === id && sendsVideo(conference, id);
    const isNew = !state.participants.some((member) => member.id === id);
    const name = memberOf(conference, id)?.name ?? '';
    change(room, {
      ...state,
      ...(isNew && { participants: [...state.participants, { id, name }] }),
      ...(runsView && { activeParticipant: { id, device: textOf(named.device, LONGEST_DEVICE) } }),
    });
    // Reads `room.state` anew, since `state` above is from before the join.
    client.emit('arState:state-complete', { version: room.version, state: room.state });
  });

  live.known('arState:request-state-complete', ({ roomID }, { id }, client) => {
    const room = roomFor(id, roomID);
    if (room) client.emit('arState:state-complete', { version: room.version, state: room.state });
  });

  live.known('arState:action-request', ({ roomID, action }, { id }) => {
    const room = roomFor(id, roomID);
    if (!room) return;
    const { name, params } = fieldsOf(action);
    const before = room.state;
    const after = afterAction(before, id, name, fieldsOf(params));
    // No state means that this action ended AR. A refusal returns the old state instead and falls
    // through to `change`, which does nothing.
    if (!after) return end(room);
    change(room, after);
    // Only the step into `started` is announced, so a repeated `start_complete` stays quiet.
    if (after.status === 'started' && before.status !== 'started') tell(room, 'started_ar');
  });
};
