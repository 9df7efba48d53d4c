import { randomUUID } from 'node:crypto';

import type { CalledAgain } from '../../../../src/protocol/calls.ts';
import { type ConferenceState, LONGEST_ABSENCE } from '../../../../src/protocol/conference.ts';
import type { Party } from '../../../../src/protocol/connection.ts';
import { fieldsOf } from '../../../core/fieldsOf.ts';
import type { Sender } from '../../../core/people/presence.ts';
import { newToken } from '../../../core/people/secrets.ts';
import type { Platform } from '../../../core/platform.ts';
import type { Client } from '../../../core/sockets.ts';
import { MINUTE } from '../../../core/time.ts';
import { createNotes } from '../../records/notes.ts';
import { broughtNotes, createCalls } from '../calls.ts';
import { ownerOf } from '../owner.ts';
import { isOver } from '../plan.ts';
import type { StoredCall } from '../table.ts';
import { apply } from './actions.ts';
import { changes } from './changes.ts';
import { createLonelyCalls } from './lonelyCalls.ts';
import { about, isAdmitted, memberOf, membersOf, newMemory, type Conference, type Member } from './memory.ts';
import { openSavedConferences } from './savedConferences.ts';
import { standingOf, type Identity } from './standing.ts';
import {
  changeActive,
  joinInformation,
  newConference,
  participantIn,
  roomsFor,
  withAbsent,
} from './state.ts';
import { createTelling } from './telling.ts';
import { createWriter } from './writer.ts';

type MemberWatcher = (call: StoredCall, member: Party, isThere: boolean) => void;

export type Conferences = ReturnType<typeof createConferences>;

const VERSIONS_LOST = 10_000;

/** A guest names himself anew with every message: what counts is the name that was let in. */
const asAdmitted = ({ memory }: Conference, sender: Sender): Sender => ({
  ...sender,
  name: memory.people.get(sender.id)?.admittedAs ?? sender.name,
});

/** The running conferences: their state, who is in them, and how everybody hears of a change. */
export function createConferences({
  media,
  presence,
  records,
  service,
  settings: { patience = LONGEST_ABSENCE, longestAlone = 30 * MINUTE },
}: Pick<Platform, 'media' | 'presence' | 'records' | 'service' | 'settings'>) {
  const calls = service(createCalls);
  const notes = service(createNotes);
  const telling = createTelling({ presence });
  const savedConferences = openSavedConferences(records);
  const running = new Map<string, Conference>();
  /**
   * The members of a call, and the files open to them, are written down at once: if the platform were killed right
   * after a change, they would be shut out.
   */
  const { writeAtOnce, stop } = createWriter(() => running.values(), writeDown);
  const watchers: ((call: StoredCall, before: ConferenceState) => void)[] = [];
  const memberWatchers: MemberWatcher[] = [];
  const lonelyCalls = createLonelyCalls((conference) => close(conference), longestAlone);
  let nextRoom = 1000;

  presence.onLeave((id, forGood, { client }) => {
    for (const conference of [...running.values()]) {
      // When a page closes, somebody may still take part with another device, whose line is lost.
      const { place = client.data.place } = memberOf(conference, id) ?? {};
      if (forGood && client.data.place === place) leave(conference, id);
      else noteLostLine(conference, id);
    }
  });

  // A person whose line is back may have hung up while it was dead. So only their client says whether they still take
  // part.
  presence.onReturn((id) => {
    for (const conference of running.values()) {
      if (participantIn(conference.state, 'waitingArea', id)) clearDeadline(conference, id);
      // A microtask runs on its own, so these messages don't count as work that the member asked for.
      queueMicrotask(() =>
        conference.memory.people.get(id)?.live.delivery?.flush(presence.clientOf(id)?.client),
      );
    }
  });

  /** After the platform was killed all members are out of reach. They may come back as after a lost line. */
  function resume() {
    for (const kept of savedConferences.all()) {
      const { callID, state } = kept;
      if (!calls.get(callID)) continue;
      // Clients may have heard of changes that nobody wrote down: they ask for the whole state.
      const conference = { ...kept, version: kept.version + VERSIONS_LOST };
      running.set(callID, conference);
      nextRoom = Math.max(nextRoom, ...Object.values(state.sip.rooms).map((room) => room + 1));
      for (const member of membersOf(conference)) {
        member.place = undefined;
        grantRooms(conference, member.id);
        tellOfMember(conference, member, true);
      }
      const waiting = state.waitingArea.participants;
      for (const { id } of [...membersOf(conference), ...waiting]) noteLostLine(conference, id);
    }
  }
  // This runs when all services that follow the calls have started, and before the first client connects.
  queueMicrotask(resume);

  function writeDown(conference: Conference) {
    const isRunning = running.get(conference.callID) === conference;
    if (isRunning && membersOf(conference).length > 0) savedConferences.keep(conference);
  }

  /** The running conference of a call; the first to ask for it starts it. */
  function open(callID: string): Conference | undefined {
    const known = running.get(callID);
    if (known) return known;
    const call = calls.get(callID);
    if (!call || isOver(call, Date.now())) return undefined;
    const rooms = { audio: nextRoom++, video: nextRoom++ };
    const state = newConference({ ...call, ...notes.of(call) }, rooms, Date.now());
    const conference = { callID, state, version: 1, memory: newMemory() };
    running.set(callID, conference);
    return conference;
  }

  /** The stored call, with the person who counts as its owner now. */
  function callOf({ callID }: Conference) {
    const call = calls.get(callID);
    return call?.plan ? { ...call, owner: ownerOf(records, call) } : call;
  }

  /**
   * Makes `next` the state and tells everybody in the conference what changed. The conference ends with its last
   * member.
   */
  function change(conference: Conference, next: ConferenceState) {
    const before = conference.state;
    const isGone = ({ id }: Party) =>
      participantIn(before, 'activeArea', id) && !participantIn(next, 'activeArea', id);
    const there = membersOf(conference);
    const after = there.length > 0 && there.every(isGone) ? { ...next, hasEnded: true } : next;
    const stateUpdates = changes(before, after);
    if (stateUpdates.length === 0) return;
    conference.state = after;
    conference.version += 1;
    const partial = { version: conference.version, stateUpdates };
    for (const { id } of after.activeArea.participants) {
      if (!participantIn(before, 'activeArea', id)) writeAtOnce(conference);
      if (roomsFor(before, id).length === 0) grantRooms(conference, id);
      presence.send(id, 'conference:state-partial', partial);
    }
    telling.tellOfLines(conference, before);
    for (const { id } of there.filter(isGone)) clearMember(conference, id);
    if (after.hasEnded) end(conference);
    else lonelyCalls.restartTimer(conference);
    tellWatchers(conference, before);
  }

  function tellWatchers({ callID }: Conference, before: ConferenceState) {
    const call = calls.get(callID);
    if (call) for (const watch of watchers) watch(call, before);
  }

  function grantRooms(conference: Conference, id: string) {
    const account = memberOf(conference, id)?.account;
    if (account) media.addAccount({ ...account, rooms: roomsFor(conference.state, id) });
  }

  function tellOfMember({ callID }: Conference, member: Party, isThere: boolean) {
    const call = calls.get(callID);
    if (call) for (const watch of memberWatchers) watch(call, member, isThere);
  }

  function clearMember(conference: Conference, id: string) {
    clearDeadline(conference, id);
    const person = conference.memory.people.get(id);
    const member = person?.member;
    if (!member) return;
    person.live.delivery?.end();
    Object.assign(person, { member: undefined, isRequestingRecording: false, live: {} });
    media.removeAccount(member.account.username);
    calls.left(conference.callID, member);
    tellOfMember(conference, member, false);
    writeAtOnce(conference);
  }

  function close(conference: Conference) {
    change(conference, { ...conference.state, hasEnded: true });
  }

  function clearDeadline({ memory }: Conference, id: string) {
    const live = memory.people.get(id)?.live;
    clearTimeout(live?.deadline);
    delete live?.deadline;
  }

  /** Starts the time after which this person is taken out, unless they come back. */
  function setDeadline(conference: Conference, id: string) {
    clearDeadline(conference, id);
    about(conference.memory, id).live.deadline = setTimeout(giveUpOn, patience, conference, id);
  }

  function admit(conference: Conference, { id, name }: Party) {
    Object.assign(about(conference.memory, id), { admittedAs: name, wasAdmitted: true });
    writeAtOnce(conference);
  }

  /** `params` and `destination` are what a client sent: anything may stand in them. */
  function act(
    conference: Conference,
    sender: Sender,
    name: string,
    params: unknown = {},
    destination: unknown = 'me',
  ) {
    const timestamp = new Date().toISOString();
    const call = callOf(conference);
    if (!call) return { state: conference.state };
    const outcome = apply(conference.state, name, destination, {
      sender: asAdmitted(conference, sender),
      params: fieldsOf(params),
      memory: conference.memory,
      call,
      timestamp,
      entryID: randomUUID(),
    });
    const { state, deliver = [], admits = [] } = outcome;
    if (outcome.notes) notes.write(call, outcome.notes);
    for (const guest of admits) admit(conference, guest);
    // The notice that names who made the change is sent first. The member's client then leaves out its own notice of
    // it.
    const tell = (isNotice: boolean) => {
      for (const { to, action } of deliver) {
        if ((action.name === 'notification') !== isNotice) continue;
        presence.send(to, 'conference:action-response', { ...action, timestamp });
      }
    };
    tell(true);
    change(conference, state);
    // A guest who asks with a new page is there, even if the line of the former page was lost.
    const isAtDoor = name === 'join_request' && participantIn(state, 'waitingArea', sender.id);
    if (isAtDoor && presence.clientOf(sender.id)) clearDeadline(conference, sender.id);
    tell(false);
    return outcome;
  }

  function takeOut(conference: Conference, id: string) {
    const wasIn = memberOf(conference, id) !== undefined;
    act(conference, { id, name: id }, 'hang_up');
    // A member whose screen was still loading isn't in the list yet, so hanging up hasn't cleared them.
    clearMember(conference, id);
    if (wasIn && membersOf(conference).length === 0) close(conference);
  }

  function giveUpOn(conference: Conference, id: string) {
    if (participantIn(conference.state, 'activeArea', id)) about(conference.memory, id).wasDropped = true;
    takeOut(conference, id);
  }

  function leave(conference: Conference, id: string) {
    const person = conference.memory.people.get(id);
    if (!person) return;
    const wasIn = person.member !== undefined;
    takeOut(conference, id);
    Object.assign(person, { admittedAs: undefined, wasDropped: false });
    // No member who is left can be reached, so anybody who came back would be alone. A scheduled call stays open for
    // others.
    const isAnybodyThere = membersOf(conference).some((other) => presence.clientOf(other.id));
    if (wasIn && !isAnybodyThere && conference.state.type === 'base') close(conference);
  }

  const mark = (conference: Conference, id: string, isTimedOut: boolean) =>
    change(
      conference,
      changeActive(conference.state, [id], (member) => ({ ...member, isTimedOut })),
    );

  function noteLostLine(conference: Conference, id: string) {
    const isThere =
      participantIn(conference.state, 'activeArea', id) ?? participantIn(conference.state, 'waitingArea', id);
    if (!isThere && !memberOf(conference, id)) return;
    setDeadline(conference, id);
    mark(conference, id, true);
  }

  /** The client of this member has said itself that it takes part. */
  function stay(conference: Conference, id: string) {
    const registered = presence.clientOf(id);
    // An unregistered client could leave without anybody noticing.
    if (!registered) return;
    const member = memberOf(conference, id);
    if (member) member.place = registered.client.data.place;
    clearDeadline(conference, id);
    mark(conference, id, false);
  }

  function end(conference: Conference) {
    const { callID, memory } = conference;
    running.delete(callID);
    savedConferences.forget(callID);
    calls.end(callID);
    const left = membersOf(conference);
    for (const { id } of left) presence.send(id, 'callControl:notFoundAnymore');
    for (const { id } of left) clearMember(conference, id);
    for (const { live } of memory.people.values()) clearTimeout(live.deadline);
    lonelyCalls.stopTimer(conference);
  }

  function showNotes(conference: Conference) {
    const call = calls.get(conference.callID);
    const information = { ...conference.state.information, ...(call && notes.of(call)) };
    change(conference, { ...conference.state, information });
  }

  /** Whether this person is in the call. A client that is back on line has to say first that it still takes part. */
  const isTakingPart = ({ memory }: Conference, id: string) => {
    const { member, live } = memory.people.get(id) ?? {};
    return member !== undefined && !(live?.deadline && presence.clientOf(id));
  };

  /** The conferences that have members. */
  const all = () => [...running.values()].filter((conference) => membersOf(conference).length > 0);

  return {
    ...telling,
    open,
    act,
    leave,
    stay,
    /**
     * Whether this client no longer speaks for the member. Its message may have been written into a line that seemed
     * dead, after which it came back over another; or the member takes part with another device.
     */
    isOvertaken(conference: Conference, id: string, client: Client) {
      const { place = client.data.place } = memberOf(conference, id) ?? {};
      const registered = presence.clientOf(id)?.client;
      return client.data.place < place || (client.data.place > place && registered?.data.place === place);
    },
    giveUpOn,
    find: (callID: string) => running.get(callID),
    all,
    /** Ends a call for everybody, whatever they are doing in it. */
    terminate(conference: Conference) {
      const { callID } = conference;
      for (const { id } of membersOf(conference)) presence.send(id, 'callControl:terminateCall', { callID });
      close(conference);
    },
    withMember: (id: string) => all().filter((conference) => memberOf(conference, id)),
    count: () => all().length,
    isIn: isTakingPart,
    /** The running call in which somebody is, and how this person stands to it. */
    callWith(id: string, person: Identity) {
      const conference = [...running.values()].find((one) => isTakingPart(one, id));
      const call = conference && callOf(conference);
      return call && { conference, call, standing: standingOf({ ...conference, call }, person) };
    },
    /** Shows everybody in the call whether this person is being rung, or how that ended. */
    noteRinging(callID: string, id: string, calledAgain?: CalledAgain) {
      const conference = running.get(callID);
      if (!conference) return;
      change(conference, withAbsent(conference.state, id, { calledAgain }));
      lonelyCalls.restartTimer(conference);
    },
    /** Lets an admitted sender into the call and gives them their media account. */
    enter(conference: Conference, sender: Sender): Member | undefined {
      if (!isAdmitted(conference.memory, sender.id)) return undefined;
      const { id, name, serviceId } = asAdmitted(conference, sender);
      const known = memberOf(conference, id);
      if (known) {
        stay(conference, id);
        return known;
      }
      // The call begins now, however long somebody has waited at its door.
      if (membersOf(conference).length === 0) conference.state = { ...conference.state, time: Date.now() };
      const account = { username: `m${randomUUID()}`, password: newToken() };
      const member: Member = { id, name, serviceId, account };
      about(conference.memory, id).member = member;
      writeAtOnce(conference);
      stay(conference, id);
      grantRooms(conference, id);
      calls.entered(conference.callID, member);
      tellOfMember(conference, member, true);
      return member;
    },
    /** Lets somebody in who was rung, and so needs no link. */
    admit,
    /** Adds the notes of somebody who comes back into the call, where the call has none yet. */
    addNotes(conference: Conference, written: unknown) {
      const call = calls.get(conference.callID);
      if (call) notes.add(call, broughtNotes(written));
      showNotes(conference);
    },
    /** Shows the notes anew, after somebody has changed them in the record of a running call. */
    showNotes,
    /** Opens a stored file to all members of the call. */
    shareFile(conference: Conference, id: string) {
      conference.memory.sharedFiles.add(id);
      writeAtOnce(conference);
    },
    noteRecordingRequest(conference: Conference, id: string, isRequesting: boolean) {
      const person = conference.memory.people.get(id);
      if (!person?.member || Boolean(person.isRequestingRecording) === isRequesting) return;
      person.isRequestingRecording = isRequesting;
      tellWatchers(conference, conference.state);
    },
    joinInformation(call: StoredCall) {
      const conference = running.get(call._id);
      const information = joinInformation(conference?.state, call, Date.now());
      const people = [...(conference?.memory.people.values() ?? [])];
      const isAsked = people.some(({ isRequestingRecording }) => isRequestingRecording);
      return isAsked ? { ...information, isRecordingOrRequestingRecording: true } : information;
    },
    onChange(watch: (call: StoredCall, before: ConferenceState) => void) {
      watchers.push(watch);
    },
    /** Tells who enters a call and who leaves it. */
    onMember(watch: MemberWatcher) {
      memberWatchers.push(watch);
    },
    /** Ends a conference that has no members, though guests may wait before it. Returns false while it has members. */
    closeEmpty(callID: string): boolean {
      const conference = running.get(callID);
      if (conference && membersOf(conference).length === 0) close(conference);
      return !running.has(callID);
    },
    /** Ends all calls with a word to everybody in them. */
    close() {
      stop();
      for (const conference of [...running.values()]) close(conference);
    },
  };
}
