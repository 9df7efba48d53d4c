import { randomUUID } from 'node:crypto';

import type { Party } from '../../../src/protocol/connection.ts';
import { fieldsOf, textOf } from '../../core/fieldsOf.ts';
import type { Sender } from '../../core/people/presence.ts';
import { newToken } from '../../core/people/secrets.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { openSurvivors } from './conference/survivors.ts';
import { isInvitation } from './plan.ts';
import { openCalls, type PlannedCall, type StoredCall } from './table.ts';

export const MOST_CALLS = 50;

const LONGEST_TEXT = 2000;
const LONGEST_REFERENCE = 10_000;
const MOST_TAGS = 50;

const text = (value: unknown) => textOf(value, LONGEST_TEXT);

/** Title, description and tags, out of what a client sent. */
export function readNotes(information: unknown) {
  const { title, description, tags } = fieldsOf(information);
  return {
    title: text(title),
    description: text(description),
    tags: Array.isArray(tags) ? tags.slice(0, MOST_TAGS).map(text) : [],
  };
}

const isPlanned = (call?: StoredCall): call is PlannedCall => call?.plan !== undefined;

type Needs = Pick<Platform, 'records' | 'presence' | 'serviceNumbers'>;

/** What is kept of the calls: who opened them, who took part, and the invitation that leads in. */
export function createCalls({ records, presence, serviceNumbers }: Needs) {
  const calls = openCalls(records);

  /** The password switches the customer's camera on: whoever heard it for this call has no use of it later. */
  function renewPassword(call: StoredCall): StoredCall {
    if (!call.calledServiceID || call.isPasswordRenewed) return call;
    serviceNumbers.renewPassword(call.calledServiceID);
    const called = presence.clientOf(call.calledServiceID);
    called?.client.emit('connection:refreshServiceInformation', serviceNumbers.find(called.serviceToken));
    return { ...call, isPasswordRenewed: true };
  }

  const end = (call: StoredCall) => calls.save({ ...renewPassword(call), endedAt: Date.now() });

  // Whoever comes back later to a call that ended with the platform reads that it is over.
  const survivors = openSurvivors(records);
  for (const call of calls.all()) {
    if (call.startedAt && !call.endedAt && !survivors.has(call._id)) end(call);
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
        ...readNotes(information),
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
    plannedBy: (owner: string) => calls.where('owner._id', owner).filter(isPlanned),
    plan(call: PlannedCall) {
      calls.save(call);
      return call;
    },
    /** Its invitations lead nowhere any more. What took place of it stays on record. */
    cancel(call: PlannedCall) {
      if (call.startedAt) calls.save({ ...call, plan: undefined, defaultInvitationID: newToken() });
      else calls.remove(call._id);
    },
    entered(call: StoredCall, { id, name }: Party) {
      const others = call.participants.filter((other) => other.id !== id);
      const startedAt = call.startedAt ?? Date.now();
      return calls.save({ ...call, startedAt, endedAt: undefined, participants: [...others, { id, name }] });
    },
    invite: (call: StoredCall, users: Iterable<string>) =>
      calls.save({ ...call, invited: [...new Set([...(call.invited ?? []), ...users])] }),
    /** A planned call keeps what its invitation says about it: whoever holds the link reads that. */
    describe(call: StoredCall, notes: unknown) {
      const { title, description, tags } = readNotes(notes);
      const words = call.plan ? { title: title.trim() ? title : call.title } : { title, description };
      return calls.save({ ...call, tags, ...words });
    },
    /** `machine` is what its caller chose; a record without an id names none. */
    rung: (call: StoredCall, machine?: { _id?: unknown } | null) =>
      calls.save({ ...call, isRung: true, machine: machine?._id ? machine : undefined }),
    /** Keeps what the link that led into the call referred to. */
    refer: (call: StoredCall, refdata: unknown) =>
      JSON.stringify(refdata ?? null).length > LONGEST_REFERENCE ? call : calls.save({ ...call, refdata }),
    /** For the customer the session is over, however long the others stay. */
    left: (call: StoredCall, { serviceId }: Pick<Sender, 'serviceId'>) =>
      serviceId === call.calledServiceID ? calls.save(renewPassword(call)) : call,
    addSnapshot: (call: StoredCall, name: string) =>
      calls.save({ ...call, snapshots: [...(call.snapshots ?? []), name] }),
    end,
  };
}
