import type { Party, Received } from '../../../../src/protocol/connection.ts';
import { isRecord } from '../../../../src/shared/checks/isRecord.ts';
import { holdsSkill } from '../../../../src/shared/rules/permissions.ts';
import { fieldsOf, textOf } from '../../../core/fieldsOf.ts';
import type { LiveFamily } from '../../../core/live.ts';
import { ownReach, takerOf } from '../../../core/people/onlineStatus.ts';
import type { Sender } from '../../../core/people/presence.ts';
import type { StoredUser } from '../../../core/records.ts';
import type { Client } from '../../../core/sockets.ts';
import { MOST_CALLS } from '../calls.ts';
import { createConferences } from '../conference/conferences.ts';
import { participantIn } from '../conference/state.ts';
import { createEntries } from './entries.ts';
import { answerOf, createInvitations, partyOf } from './invitations.ts';

/** In characters: enough for a machine with all its fields and notes. */
const LONGEST_PAYLOAD = 100_000;

const partyOfAccount = ({ email, name }: StoredUser) => ({ id: email, name });

/** Sends an invitation to the person who should get it, or tells the caller why nobody does. */
export const inviting: LiveFamily = (live, { presence, records, service }) => {
  const conferences = service(createConferences);
  const entries = service(createEntries);
  const invitations = service(createInvitations);
  const takerFor = (caller: StoredUser, callee: StoredUser) =>
    takerOf(callee, { isOnline: presence.isOnline, find: records.users.get, caller: caller._id });

  /** A caller may name as the origin only somebody who really forwards to this callee. */
  function originOf(named: unknown, callee: StoredUser, caller: StoredUser) {
    const origin = invitations.accountOf(textOf(fieldsOf(named).id));
    return origin && takerFor(caller, origin)?._id === callee._id ? partyOfAccount(origin) : undefined;
  }

  /** Leads the caller into the callee's running call, if they belong there. */
  function leadIn(sender: Sender, client: Client, callee: Party): boolean {
    const { conference, way } = invitations.wayTo(callee.id, sender);
    if (!conference || way !== 'enter') return false;
    const answer = answerOf(callee, sender, 'OK');
    client.emit('callControl:ACCEPTCALL', answer);
    entries.letIn(conference, [{ sender, client, answer }], 'callJoined');
    conferences.tellOfNewcomer(conference, sender);
    return true;
  }

  function invite(
    message: Received<'callControl:CALLINVITE'>,
    sender: Sender,
    client: Client,
    callID?: string,
  ) {
    const { user } = sender;
    if (!user) return client.emit('callControl:ActionNotPermitted');
    const account = invitations.accountOf(textOf(fieldsOf(message.to).id));
    if (!account || account._id === user._id) return client.emit('callControl:USERNOTPRESENT');

    const callee = partyOfAccount(account);
    if (!callID && leadIn(sender, client, callee)) return;
    const isModest = isRecord(message.payload) && JSON.stringify(message.payload).length <= LONGEST_PAYLOAD;
    const payload = isModest ? fieldsOf(message.payload) : null;
    // The invitation that follows an accepted push message comes without its machine.
    const earlier = invitations.find(sender.id, callee.id);
    const content = earlier?.isProlonged
      ? { origin: earlier.origin, payload: earlier.payload }
      : { origin: originOf(message.origin, account, user), payload };
    // Two who forward to each other would send the caller to and fro.
    const taker = content.origin ? undefined : takerFor(user, account);
    if (taker) {
      const forward = { ...partyOfAccount(taker), email: taker.email, role: taker.role };
      return client.emit('callControl:REDIRECTCALL', { origin: callee, forward, payload });
    }
    // Whether a client is there matters only once it rings.
    const { way } = ownReach(account, { isOnline: () => true });
    if (way !== 'present') return client.emit(`callControl:${way}`);
    if (!callID && conferences.count() >= MOST_CALLS) return client.emit('callControl:TooManyCallsOpen');

    // Both are ringing each other, so both want the call.
    const crossing = callID ? undefined : invitations.find(callee.id, sender.id);
    if (crossing && entries.connect(crossing, { sender, client })) return;

    invitations.reach({ caller: partyOf(sender), callee, callID, ...content });
  }

  live.known('callControl:CALLINVITE', (message, sender, client) => invite(message, sender, client));

  live.known('callControl:MULTIPOINTCALLINVITE', (message, sender, client) => {
    const callID = textOf(fieldsOf(message.body).callID);
    const conference = conferences.find(callID);
    const member = conference && participantIn(conference.state, 'activeArea', sender.id);
    if (!member || !holdsSkill('invite', member)) return client.emit('callControl:ActionNotPermitted');
    const callee = { id: textOf(fieldsOf(message.to).id), name: textOf(fieldsOf(message.to).name) };
    // A callee who is in the call already needn't be asked, and would count as busy.
    if (!conferences.isIn(conference, callee.id)) return invite(message, sender, client, callID);
    client.emit('callControl:userJoined', { ...conferences.members(conference), ...callee });
  });
};
