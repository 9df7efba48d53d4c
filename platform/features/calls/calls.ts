import { randomUUID } from 'node:crypto';

import { CALL_NOTES_LIMITS, type WrittenNotes } from '../../../src/protocol/conference.ts';
import type { Party } from '../../../src/protocol/connection.ts';
import { fieldsOf, textOf } from '../../core/fieldsOf.ts';
import type { Sender } from '../../core/people/presence.ts';
import { newToken } from '../../core/people/secrets.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { openSavedConferences } from './conference/savedConferences.ts';
import { isInvitation } from './plan.ts';
import { openCalls, type PlannedCall, type StoredCall } from './table.ts';

export const MOST_CALLS = 50;

const LONGEST_REFERENCE = 10_000;

/** Title, description and tags, out of what a client sent. */
export function readNotes(information: unknown): WrittenNotes {
  const { title, description, tags } = fieldsOf(information);
  return {
    title: textOf(title),
    description: textOf(description),
    tags: Array.isArray(tags) ? tags.map((tag) => textOf(tag)) : [],
  };
}

/** The notes that a person brings into a call, shortened to the length that its own notes may have. */
export function broughtNotes(information: unknown): WrittenNotes {
  const { title, description, tags } = readNotes(information);
  const limits = CALL_NOTES_LIMITS;
  return {
    title: title.slice(0, limits.title),
    description: description.slice(0, limits.description),
    tags: tags.slice(0, limits.tags).map((tag) => tag.slice(0, limits.tag)),
  };
}

const isPlanned = (call?: StoredCall): call is PlannedCall => call?.plan !== undefined;

type Needs = Pick<Platform, 'records' | 'presence' | 'serviceNumbers'>;

/** What is kept of the calls: who opened them, who took part, and the invitation that leads in. */
export function createCalls({ records, presence, serviceNumbers }: Needs) {
  const calls = openCalls(records);

  /** Reads the stored call anew each time, since several things may happen to it at once. */
  function change(callID: string, how: (call: StoredCall) => Partial<StoredCall>) {
    const call = calls.get(callID);
    if (call) calls.save({ ...call, ...how(call) });
  }

  /** The password switches the customer's camera on, so an expert who heard it for this call can't use it later. */
  function renewPassword(call: StoredCall): Partial<StoredCall> {
    if (!call.calledServiceID || call.isPasswordRenewed) return {};
    serviceNumbers.renewPassword(call.calledServiceID);
    const called = presence.clientOf(call.calledServiceID);
    called?.client.emit('connection:refreshServiceInformation', serviceNumbers.find(called.serviceToken));
    return { isPasswordRenewed: true };
  }

  const end = (callID: string) => change(callID, (call) => ({ ...renewPassword(call), endedAt: Date.now() }));

  // A call that the platform can't take up again after a restart is over, and its members read that when they come
  // back.
  const savedConferences = openSavedConferences(records);
  for (const call of calls.all()) {
    if (call.startedAt && !call.endedAt && !savedConferences.has(call._id)) end(call._id);
  }

  return {
    /** `called` is the client whose number was called. */
    create(owner: StoredUser, information: unknown, called?: Sender) {
      return calls.save({
        _id: randomUUID(),
        defaultInvitationID: newToken(),
        owner: { _id: owner._id, name: owner.name, email: owner.email },
        calledServiceID: called?.serviceId,
        calledUser: called?.user?._id,
        ...broughtNotes(information),
        createdAt: Date.now(),
        participants: [],
      });
    },
    get: (callID: string) => calls.get(callID),
    /** The call that an invitation leads to. */
    invitation(callID: string, inviteID: string) {
      const call = calls.get(callID);
      return call && isInvitation(call, inviteID) ? call : undefined;
    },
    planned: (callID: string) => [calls.get(callID)].find(isPlanned),
    allPlanned: () => calls.all().filter(isPlanned),
    /** The planned calls that belong to this user, or that they look after in place of somebody. */
    plannedBy: (user: string) =>
      [...calls.where('owner._id', user), ...calls.where('deputy.user', user)].filter(isPlanned),
    plan(call: PlannedCall) {
      calls.save(call);
      return call;
    },
    /** The call's invitations lead nowhere any more. If it has taken place, its record stays. */
    cancel(call: PlannedCall) {
      if (call.startedAt) calls.save({ ...call, plan: undefined, defaultInvitationID: newToken() });
      else calls.remove(call._id);
    },
    entered: (callID: string, { id, name }: Party) =>
      change(callID, ({ participants, startedAt = Date.now() }) => ({
        startedAt,
        endedAt: undefined,
        participants: [
          ...participants.filter((other) => other.id !== id),
          { id, name, user: records.users.where('email', id)[0]?._id },
        ],
      })),
    /** These users belong to the call from now on, whether they answer or not. */
    invite: (callID: string, users: Iterable<string>) =>
      change(callID, ({ invited = [] }) => ({ invited: [...new Set([...invited, ...users])] })),
    /** Keeps the machine that the caller chose. A record without an id names none. */
    concern(callID: string, machine?: { _id?: unknown } | null) {
      if (machine?._id) calls.change(callID, { machine });
    },
    /** Keeps what the link that led into the call referred to. */
    refer(callID: string, refdata: unknown) {
      if (JSON.stringify(refdata ?? null).length <= LONGEST_REFERENCE) calls.change(callID, { refdata });
    },
    /** When the customer leaves, their password for the session ends, however long the others stay. */
    left: (callID: string, { serviceId }: Pick<Sender, 'serviceId'>) =>
      change(callID, (call) => (serviceId === call.calledServiceID ? renewPassword(call) : {})),
    addSnapshot: (callID: string, name: string) =>
      change(callID, ({ snapshots = [] }) => ({ snapshots: [...snapshots, name] })),
    end,
  };
}
