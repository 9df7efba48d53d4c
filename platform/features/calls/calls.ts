import { randomUUID } from 'node:crypto';

import type { Party } from '../../../src/protocol/connection.ts';
import type { Sender } from '../../core/identity.ts';
import { isRecord } from '../../core/isRecord.ts';
import type { Records, StoredCall, StoredUser } from '../../core/records.ts';
import { newToken } from '../../core/secrets.ts';

const LONGEST_TEXT = 2000;

const text = (value: unknown) => (typeof value === 'string' ? value.slice(0, LONGEST_TEXT) : '');

export type Calls = ReturnType<typeof createCalls>;

/** What is kept of the calls: who opened them, who took part, and the invitation that leads in. */
export function createCalls({ calls }: Pick<Records, 'calls'>) {
  const end = (call: StoredCall) => calls.save({ ...call, endedAt: Date.now() });

  // A call doesn't outlive the platform: whoever comes back to it reads that it is over.
  for (const call of calls.all()) if (call.startedAt && !call.endedAt) end(call);

  return {
    /** `called` is the client whose number was called. */
    create(owner: StoredUser, information: unknown, called?: Sender) {
      const { title, description, tags } = isRecord(information) ? information : {};
      return calls.save({
        _id: randomUUID(),
        defaultInvitationID: newToken(),
        owner: { _id: owner._id, name: owner.name, email: owner.email },
        calledServiceID: called?.serviceId,
        calledUser: called?.user?._id,
        title: text(title),
        description: text(description),
        tags: Array.isArray(tags) ? tags.map(text) : [],
        createdAt: Date.now(),
        participants: [],
      });
    },
    get: (callID: string) => calls.get(callID),
    /** The call that an invitation leads to. */
    invitation(callID: string, inviteID: string) {
      const call = calls.get(callID);
      return call?.defaultInvitationID === inviteID ? call : undefined;
    },
    entered(call: StoredCall, { id, name }: Party) {
      const others = call.participants.filter((other) => other.id !== id);
      const startedAt = call.startedAt ?? Date.now();
      return calls.save({ ...call, startedAt, participants: [...others, { id, name }] });
    },
    end,
  };
}
