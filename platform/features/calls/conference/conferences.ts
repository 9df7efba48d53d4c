import { randomUUID } from 'node:crypto';

import {
  type CalledAgain,
  type ConferenceState,
  LONGEST_ABSENCE,
  type WrittenNotes,
} from '../../../../src/protocol/conference.ts';
import type { Party } from '../../../../src/protocol/connection.ts';
import type { FromServer } from '../../../../src/protocol/contract.ts';
import { fieldsOf } from '../../../core/fieldsOf.ts';
import type { Sender } from '../../../core/people/presence.ts';
import { newToken } from '../../../core/people/secrets.ts';
import type { Platform } from '../../../core/platform.ts';
import type { Client, Payload } from '../../../core/sockets.ts';
import { MINUTE } from '../../../core/time.ts';
import { createCalls, readNotes } from '../calls.ts';
import { isOver } from '../plan.ts';
import type { StoredCall } from '../table.ts';
import { apply } from './actions.ts';
import { changes } from './changes.ts';
import { createDelivery, type Delivery, type Message } from './delivery.ts';
import { about, newMemory, type Memory } from './memory.ts';
import { createSolitude } from './solitude.ts';
import { belongs, standingOf, type Person } from './standing.ts';
import {
  changeActive,
  joinInformation,
  newConference,
  participantIn,
  withAbsent,
  withNotes,
} from './state.ts';
import { openSurvivors } from './survivors.ts';
import { createWriter } from './writer.ts';

export interface Member extends Party {
  serviceId?: string;
  /** Of the client with which they entered, or last said that they are back. */
  place?: number;
  /** Opens the media rooms of this call, and no others, while the active area shows the member. */
  account: { username: string; password: string };
}

export interface Conference {
  call: StoredCall;
  state: ConferenceState;
  version: number;
  memory: Memory;
  /** The name under which each was let in, by id. Who only lost the line stays admitted; who hangs up does not. */
  admitted: Map<string, string>;
  /** Also those who left since. */
  everAdmitted: Set<string>;
  /** Who entered the call, by id; each shows up in the state with the action `join`. */
  members: Map<string, Member>;
  /** The members whose shell asks the others for a recording. */
  requestingRecording: Set<string>;
  /** When a member out of reach counts as gone, by id. */
  deadlines: Map<string, NodeJS.Timeout>;
  /** What must reach each member, by id. */
  deliveries: Map<string, Delivery>;
  /** Who is being rung into the call, by id. */
  rung: Set<string>;
}

type MemberWatcher = (call: StoredCall, member: Party, isThere: boolean) => void;
type NotesFinder = (call: StoredCall) => Partial<WrittenNotes> | undefined;

export type Conferences = ReturnType<typeof createConferences>;

/** Through an open door one link brings as many guests as somebody likes. The rest have to ask. */
const MOST_UNASKED = 100;

const VERSIONS_LOST = 10_000;

/** A guest names himself anew with every message: what counts is the name that was let in. */
const asAdmitted = ({ admitted }: Conference, sender: Sender): Sender => ({
  ...sender,
  name: admitted.get(sender.id) ?? sender.name,
});

/** The running conferences: their state, who is in them, and how everybody hears of a change. */
export function createConferences({
  media,
  presence,
  records,
  service,
  settings: { patience = LONGEST_ABSENCE, longestSolitude = 3 * MINUTE },
}: Pick<Platform, 'media' | 'presence' | 'records' | 'service' | 'settings'>) {
  const calls = service(createCalls);
  const survivors = openSurvivors<Omit<Conference, 'call' | 'deadlines' | 'deliveries' | 'rung'>>(records);
  const running = new Map<string, Conference>();
  /** Who is in a call, and what is open to them, is written at once: a kill right after that would shut them out. */
  const { writeAtOnce, stop } = createWriter(() => running.values(), writeDown);
  const watchers: ((call: StoredCall, before: ConferenceState) => void)[] = [];
  const memberWatchers: MemberWatcher[] = [];
  let notesOf: NotesFinder = () => undefined;
  const solitude = createSolitude<Conference>((conference) => close(conference), longestSolitude);
  let nextRoom = 1000;

  presence.onLeave((id, forGood) => {
    for (const conference of [...running.values()]) {
      if (forGood) leave(conference, id);
      else miss(conference, id);
    }
  });

  // Whoever hung up on a dead line comes back, too: only the client itself says whether it is still in the call.
  presence.onReturn((id) => {
    for (const conference of running.values()) {
      if (participantIn(conference.state, 'waitingArea', id)) expect(conference, id);
      // On its own, so that it doesn't count as work that the member asked for.
      queueMicrotask(() => conference.deliveries.get(id)?.flush(presence.clientOf(id)?.client));
    }
  });

  /** After a kill everybody is out of reach, and may come back as after a lost line. */
  function resume() {
    for (const { callID, kept } of survivors.all()) {
      const call = calls.get(callID);
      if (!call) continue;
      // Clients may have heard of changes that nobody wrote down: they ask for the whole state.
      const version = kept.version + VERSIONS_LOST;
      // An earlier version remembered less.
      const memory = { ...newMemory(), ...kept.memory };
      const unkept = { deadlines: new Map(), deliveries: new Map(), rung: new Set<string>() };
      const conference = { ...kept, ...unkept, memory, call, version };
      running.set(callID, conference);
      nextRoom = Math.max(nextRoom, ...Object.values(kept.state.sip.rooms).map((room) => room + 1));
      for (const [id, member] of conference.members) {
        member.place = undefined;
        grantRooms(conference, id);
        for (const watch of memberWatchers) watch(call, member, true);
      }
      const waiting = kept.state.waitingArea.participants.map(({ id }) => id);
      for (const id of [...conference.members.keys(), ...waiting]) miss(conference, id);
    }
  }
  // When everybody who follows the calls is there, and before the first client.
  queueMicrotask(resume);

  function writeDown(conference: Conference) {
    const { call, deadlines: _, deliveries: __, rung: ___, ...kept } = conference;
    if (kept.members.size > 0 && running.get(call._id) === conference) survivors.keep(call._id, kept);
  }

  /** The running conference of a call; the first to ask for it starts it. */
  function open(callID: string): Conference | undefined {
    const known = running.get(callID);
    if (known) return known;
    const stored = calls.get(callID);
    if (!stored || isOver(stored, Date.now())) return undefined;
    const rooms = { audio: nextRoom++, video: nextRoom++ };
    const conference: Conference = {
      call: stored,
      state: newConference({ ...stored, ...notesOf(stored) }, rooms, Date.now()),
      version: 1,
      memory: newMemory(),
      admitted: new Map(),
      everAdmitted: new Set(),
      members: new Map(),
      requestingRecording: new Set(),
      deadlines: new Map(),
      deliveries: new Map(),
      rung: new Set(),
    };
    running.set(callID, conference);
    return conference;
  }

  function tellOthers<Name extends keyof FromServer>(
    conference: Conference,
    except: string,
    event: Name,
    ...payload: Payload<Name>
  ) {
    for (const id of conference.members.keys()) if (id !== except) presence.send(id, event, ...payload);
  }

  /** As `presence.send`, but a member whose line was lost, even unnoticed, hears it once they are back. */
  function pass<Name extends keyof FromServer>(
    { deliveries }: Conference,
    ids: string[],
    event: Name,
    payload: FromServer[Name],
  ) {
    // Whoever comes back over another line says which mark they heard last.
    const message: Message = {
      size: JSON.stringify(payload).length,
      emit: (client, mark) => client.emit(event, ...([payload, mark] as unknown as Payload<Name>)),
    };
    for (const id of ids) {
      const delivery = deliveries.get(id) ?? createDelivery();
      deliveries.set(id, delivery);
      delivery.pass(message, presence.clientOf(id)?.client);
    }
  }

  /** Makes `after` the state and tells everybody in the conference what changed. */
  function change(conference: Conference, after: ConferenceState) {
    const before = conference.state;
    const stateUpdates = changes(before, after);
    if (stateUpdates.length === 0) return;
    conference.state = after;
    conference.version += 1;
    const partial = { version: conference.version, stateUpdates };
    for (const { id } of after.activeArea.participants) {
      if (!participantIn(before, 'activeArea', id)) writeAtOnce(conference);
      if (!mayBeHeard(before, id)) grantRooms(conference, id);
      presence.send(id, 'conference:state-partial', partial);
    }
    for (const { id, isTimedOut } of after.activeArea.participants) {
      const was = participantIn(before, 'activeArea', id);
      if (!was || Boolean(was.isTimedOut) === Boolean(isTimedOut)) continue;
      if (isTimedOut) tellOthers(conference, id, 'callControl:userDisconnect', { id });
      else tellOthers(conference, id, 'callControl:userReconnected', { ...members(conference), id });
    }
    for (const { id } of before.activeArea.participants) {
      if (!participantIn(after, 'activeArea', id)) forget(conference, id);
    }
    // The last member went, and the end of the call has told everything by now.
    if (conference.state !== after) return;
    if (after.hasEnded) end(conference);
    else solitude.reckon(conference);
    for (const watch of watchers) watch(conference.call, before);
  }

  /** Nobody hears whom the others don't see in the list, or who has still to agree to their recording. */
  function mayBeHeard(state: ConferenceState, id: string) {
    const member = participantIn(state, 'activeArea', id);
    return member !== undefined && !member.live.metadata.mustAcceptRecording;
  }

  function grantRooms({ state, members }: Conference, id: string) {
    const account = members.get(id)?.account;
    const rooms = mayBeHeard(state, id) ? Object.values(state.sip.rooms).map(String) : [];
    if (account) media.addAccount({ ...account, rooms });
  }

  function members({ call, members }: Conference) {
    return { callID: call._id, participants: [...members.values()].map(({ id, name }) => ({ id, name })) };
  }

  function forget(conference: Conference, id: string) {
    const member = conference.members.get(id);
    if (member) {
      media.removeAccount(member.account.username);
      conference.call = calls.left(conference.call, member);
      for (const watch of memberWatchers) watch(conference.call, member, false);
    }
    conference.members.delete(id);
    writeAtOnce(conference);
    conference.requestingRecording.delete(id);
    conference.deliveries.get(id)?.end();
    conference.deliveries.delete(id);
    expect(conference, id);
    if (member && conference.members.size === 0 && !conference.state.hasEnded) close(conference);
  }

  function close(conference: Conference) {
    change(conference, { ...conference.state, hasEnded: true });
  }

  /** Ends the wait for a member; with a task it begins anew. */
  function expect({ deadlines }: Conference, id: string, otherwise?: () => void) {
    clearTimeout(deadlines.get(id));
    deadlines.delete(id);
    if (otherwise) deadlines.set(id, setTimeout(otherwise, patience));
  }

  function admit(conference: Conference, { id, name }: Party) {
    conference.admitted.set(id, name);
    conference.everAdmitted.add(id);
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
    const outcome = apply(conference.state, name, destination, {
      sender: asAdmitted(conference, sender),
      params: fieldsOf(params),
      memory: conference.memory,
      call: conference.call,
      isAdmitted: conference.admitted.has(sender.id),
      isCrowded: conference.everAdmitted.size >= MOST_UNASKED,
      timestamp,
      entryID: randomUUID(),
    });
    const { state, deliver = [], admits = [], expels = [], notes } = outcome;
    for (const id of expels) conference.admitted.delete(id);
    if (notes) conference.call = calls.describe(conference.call, notes);
    for (const guest of admits) admit(conference, guest);
    // Who did it is told first: the member's own notice of the same change then stays away.
    const tell = (isNotice: boolean) => {
      for (const { to, action } of deliver) {
        if ((action.name === 'notification') !== isNotice) continue;
        presence.send(to, 'conference:action-response', { ...action, timestamp });
      }
    };
    tell(true);
    change(conference, state);
    // Who asks with a fresh page is there, whatever became of the page before.
    const isAtDoor = name === 'join_request' && participantIn(state, 'waitingArea', sender.id);
    if (isAtDoor && presence.clientOf(sender.id)) expect(conference, sender.id);
    tell(false);
    return outcome;
  }

  function remove(conference: Conference, id: string) {
    act(conference, { id, name: id }, 'hang_up');
    forget(conference, id);
  }

  function drop(conference: Conference, id: string) {
    if (participantIn(conference.state, 'activeArea', id)) about(conference.memory, id).wasDropped = true;
    remove(conference, id);
  }

  function leave(conference: Conference, id: string) {
    const wasIn = conference.members.has(id);
    remove(conference, id);
    if (conference.admitted.delete(id)) about(conference.memory, id).wasDropped = false;
    // Whoever came back would stand in it alone. To a scheduled call others may still come.
    const isAnybodyThere = [...conference.members.keys()].some((other) => presence.clientOf(other));
    if (wasIn && !conference.call.plan && !isAnybodyThere && !conference.state.hasEnded) close(conference);
  }

  const mark = (conference: Conference, id: string, isTimedOut: boolean) =>
    change(
      conference,
      changeActive(conference.state, [id], (member) => ({ ...member, isTimedOut })),
    );

  function miss(conference: Conference, id: string) {
    const isThere =
      participantIn(conference.state, 'activeArea', id) ?? participantIn(conference.state, 'waitingArea', id);
    if (!isThere && !conference.members.has(id)) return;
    expect(conference, id, () => drop(conference, id));
    mark(conference, id, true);
  }

  /** The client of this member has said itself that it takes part. */
  function stay(conference: Conference, id: string) {
    const registered = presence.clientOf(id);
    // Nobody would notice when that one goes.
    if (!registered) return;
    const member = conference.members.get(id);
    if (member) member.place = registered.client.data.place;
    expect(conference, id);
    mark(conference, id, false);
  }

  function end(conference: Conference) {
    const { call } = conference;
    running.delete(call._id);
    survivors.forget(call._id);
    conference.call = calls.end(call);
    for (const id of conference.members.keys()) presence.send(id, 'callControl:notFoundAnymore');
    for (const id of [...conference.members.keys()]) forget(conference, id);
    for (const timer of conference.deadlines.values()) clearTimeout(timer);
    solitude.end(conference);
  }

  /** In it, and not back on line without a word for it. */
  const isTakingPart = ({ members, deadlines }: Conference, id: string) =>
    members.has(id) && !(deadlines.has(id) && presence.clientOf(id));

  return {
    open,
    act,
    leave,
    stay,
    /**
     * What was written into a line that seemed dead may arrive after its client has come back over another. And a device
     * that is back on line speaks no more for somebody who takes part with another.
     */
    isOvertaken({ members }: Conference, id: string, client: Client) {
      const { place = client.data.place } = members.get(id) ?? {};
      const registered = presence.clientOf(id)?.client;
      return client.data.place < place || (client.data.place > place && registered?.data.place === place);
    },
    members,
    tellOthers,
    tellOfNewcomer(conference: Conference, { id, name }: Party) {
      tellOthers(conference, id, 'callControl:userJoined', { ...members(conference), id, name });
    },
    pass,
    find: (callID: string) => running.get(callID),
    /** Those that somebody is in. */
    all: () => [...running.values()].filter(({ members }) => members.size > 0),
    /** Ends a call for everybody, whatever they are doing in it. */
    terminate(conference: Conference) {
      const { call } = conference;
      for (const id of conference.members.keys()) {
        presence.send(id, 'callControl:terminateCall', { callID: call._id });
      }
      close(conference);
    },
    withMember: (id: string) => [...running.values()].filter(({ members }) => members.has(id)),
    count: () => [...running.values()].filter(({ members }) => members.size > 0).length,
    isIn: isTakingPart,
    isBusy: (id: string) => [...running.values()].some((conference) => isTakingPart(conference, id)),
    /** The running call in which somebody is, if this person belongs to it as well. */
    sharedWith: (id: string, person: Person) =>
      [...running.values()].find(
        (conference) =>
          isTakingPart(conference, id) &&
          belongs(standingOf({ ...conference, isAdmitted: conference.admitted.has(person.id) }, person)),
      ),
    /** Somebody is being rung into a call, or was: everybody in it sees how far that is. */
    noteRinging(callID: string, id: string, calledAgain?: CalledAgain) {
      const conference = running.get(callID);
      if (!conference) return;
      if (calledAgain === 'ringing') conference.rung.add(id);
      else conference.rung.delete(id);
      change(conference, withAbsent(conference.state, id, { calledAgain }));
      solitude.reckon(conference);
    },
    /** Lets an admitted sender into the call and gives them their media account. */
    enter(conference: Conference, sender: Sender): Member | undefined {
      const { id, name, serviceId } = asAdmitted(conference, sender);
      if (!conference.admitted.has(id)) return undefined;
      const known = conference.members.get(id);
      if (known) {
        stay(conference, id);
        return known;
      }
      const account = { username: `m${randomUUID()}`, password: newToken() };
      const member = { id, name, serviceId, account };
      // Somebody may have stood before a scheduled call long before it began.
      if (conference.members.size === 0) conference.state = { ...conference.state, time: Date.now() };
      conference.members.set(id, member);
      writeAtOnce(conference);
      stay(conference, id);
      grantRooms(conference, id);
      conference.call = calls.entered(conference.call, member);
      for (const watch of memberWatchers) watch(conference.call, member, true);
      return member;
    },
    /** They belong to the call from now on, whether they answer or not. */
    invite(callID: string, users: Iterable<string>) {
      const conference = running.get(callID);
      const call = conference?.call ?? calls.get(callID);
      const invited = call && calls.invite(call, users);
      if (conference && invited) conference.call = invited;
    },
    /** For whoever was rung, and so needs no link. */
    admit,
    /** What somebody wrote who comes back into the call; nothing that stands there is replaced. */
    addNotes(conference: Conference, written: unknown) {
      const after = withNotes(conference.state, readNotes(written));
      conference.call = calls.describe(conference.call, after.information);
      change(conference, after);
    },
    /** Finds what was written about a call since its last meeting: the next one would write over it. */
    continueNotes: (find: NotesFinder) => void (notesOf = find),
    /** What somebody has written into the record of the call, which runs on. */
    takeNotes(conference: Conference, written: Partial<WrittenNotes>) {
      const information = { ...conference.state.information, ...written };
      conference.call = calls.describe(conference.call, information);
      change(conference, { ...conference.state, information });
    },
    /** Opens a stored file to whoever is in the call. */
    shareFile(conference: Conference, id: string) {
      conference.memory.sharedFiles.add(id);
      writeAtOnce(conference);
    },
    noteRecordingRequest(conference: Conference, id: string, isRequesting: boolean) {
      const { call, members, requestingRecording, state } = conference;
      if (!members.has(id) || requestingRecording.has(id) === isRequesting) return;
      if (!requestingRecording.delete(id)) requestingRecording.add(id);
      for (const watch of watchers) watch(call, state);
    },
    joinInformation(call: StoredCall) {
      const conference = running.get(call._id);
      const information = joinInformation(conference?.state, call, Date.now());
      const isAsked = Boolean(conference?.requestingRecording.size);
      return isAsked ? { ...information, isRecordingOrRequestingRecording: true } : information;
    },
    onChange(watch: (call: StoredCall, before: ConferenceState) => void) {
      watchers.push(watch);
    },
    /** Tells who enters a call and who leaves it. */
    onMember(watch: MemberWatcher) {
      memberWatchers.push(watch);
    },
    /** Ends a conference that people only stand before. False while somebody is in it. */
    closeEmpty(callID: string): boolean {
      const conference = running.get(callID);
      if (conference?.members.size === 0) close(conference);
      return !running.has(callID);
    },
    /** Ends all calls with a word to everybody in them. */
    close() {
      stop();
      for (const conference of [...running.values()]) close(conference);
    },
  };
}
