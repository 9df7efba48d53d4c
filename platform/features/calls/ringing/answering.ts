import type { Party, Received } from '../../../../src/protocol/connection.ts';
import type { CallAnswer } from '../../../../src/protocol/ringing.ts';
import { fieldsOf, textOf } from '../../../core/fieldsOf.ts';
import type { LiveFamily } from '../../../core/live.ts';
import type { Sender } from '../../../core/people/presence.ts';
import type { Client } from '../../../core/sockets.ts';
import { callJoined } from '../callJoined.ts';
import { createCalls } from '../calls.ts';
import { createConferences, type Conference } from '../conference/conferences.ts';
import { participantIn } from '../conference/state.ts';
import { answerOf, createInvitations, type Invitation } from './invitations.ts';

const idOf = (party: unknown) => textOf(fieldsOf(party).id);

function withRole(party: Party, sent: unknown): CallAnswer['from'] {
  const { role } = fieldsOf(sent);
  return role === 'sender' || role === 'receiver' ? { ...party, role } : party;
}

/** What the two parties of an open invitation tell each other. Nobody else has a say. */
export const answering: LiveFamily = (live, { presence, service, settings: { patience = 90_000 } }) => {
  /** After its return a client says at once whether it is still in a call, but perhaps over a slow line. */
  const longestDoubt = patience / 9;
  const calls = service(createCalls);
  const conferences = service(createConferences);
  const invitations = service(createInvitations);
  /** The call that each was last let into from here, and whether their line broke since. */
  const entered = new Map<string, { callID: string; wasCutOff: boolean }>();

  function letIn(
    conference: Conference,
    people: { sender: Sender; client: Client }[],
    event: 'callJoined' | 'multipointCallJoined',
  ) {
    for (const { sender } of people) conferences.admit(conference, sender);
    // All enter before any is told: each learns of the other.
    const entries = people.map(({ sender, client }) => ({
      client,
      member: conferences.enter(conference, sender),
    }));
    for (const { client, member } of entries) {
      if (!member) continue;
      entered.set(member.id, { callID: conference.call._id, wasCutOff: false });
      client.emit(`callControl:${event}`, callJoined(conference, member, client, conferences));
    }
  }

  presence.onLeave((id) => {
    const entry = entered.get(id);
    if (entry) entry.wasCutOff = true;
  });

  // Whose line broke before the news reached them has given the call up, and would stay in it unseen.
  presence.onReturn((id) => {
    const entry = entered.get(id);
    // A client that has just started registers twice, the second time perhaps in the call.
    if (!entry?.wasCutOff) return;
    const leaveUnlessAsked = () => {
      if (entered.get(id) !== entry) return;
      entered.delete(id);
      const conference = conferences.find(entry.callID);
      if (!conference?.members.has(id) || participantIn(conference.state, 'activeArea', id)) return;
      conferences.leave(conference, id);
      presence.send(id, 'callControl:terminateCall', { callID: conference.call._id });
    };
    setTimeout(leaveUnlessAsked, longestDoubt).unref();
  });

  live.known('callControl:callInformation', ({ callID }, { id }, client) => {
    const call = typeof callID === 'string' ? callID : undefined;
    // Who asks after the call is in it, though the screen may still be on its way.
    if (call && entered.get(id)?.callID === call) entered.delete(id);
    const resultStatus = call && conferences.find(call) ? 'active' : 'ended';
    client.emit('callControl:callInformation', { callID: call, resultStatus });
  });

  function tellCaller(
    { caller, callee, isUnattended }: Invitation,
    event: 'ACCEPTCALL' | 'ACCEPTMULTIPOINTCALL' | 'DECLINECALL' | 'DECLINEMULTIPOINTCALL' | 'BUSY',
    answer: Pick<CallAnswer, 'method'> & Partial<CallAnswer>,
  ) {
    if (isUnattended) return;
    presence.send(caller.id, `callControl:${event}`, {
      ...answerOf(callee, caller, answer.method),
      ...answer,
    });
  }

  /** So that whoever accepted too late doesn't wait. */
  function sayItIsOver({ to }: { to?: unknown }, sender: Sender, client: Client) {
    const caller = { id: idOf(to), name: textOf(fieldsOf(to).name) };
    client.emit('callControl:CALLCANCEL', answerOf(caller, sender, 'CANCEL'));
  }

  function accept(message: Received<'callControl:ACCEPTCALL'>, sender: Sender, client: Client) {
    const invitation = invitations.find(idOf(message.to), sender.id);
    const caller = invitation && presence.clientOf(invitation.caller.id);
    const owner = caller?.sender.user;
    if (!invitation || invitation.callID || !owner) return sayItIsOver(message, sender, client);
    invitations.close(invitation);
    tellCaller(invitation, 'ACCEPTCALL', {
      method: 'OK',
      from: withRole(invitation.callee, message.from),
      to: withRole(invitation.caller, message.to),
    });
    const call = calls.about(calls.create(owner, {}), invitation.payload);
    const conference = conferences.open(call._id);
    if (conference) letIn(conference, [caller, { sender, client }], 'callJoined');
  }

  function acceptMultipoint(
    message: Received<'callControl:ACCEPTMULTIPOINTCALL'>,
    sender: Sender,
    client: Client,
  ) {
    const invitation = invitations.find(idOf(message.to), sender.id);
    const conference = conferences.find(invitation?.callID ?? '');
    if (!invitation || !conference) return sayItIsOver(message, sender, client);
    const { callee } = invitation;
    invitations.close(invitation);
    tellCaller(invitation, 'ACCEPTMULTIPOINTCALL', {
      method: 'OK',
      from: withRole(callee, message.from),
      body: { callID: conference.call._id },
    });
    letIn(conference, [{ sender: { ...sender, name: callee.name }, client }], 'multipointCallJoined');
    const news = { ...conferences.members(conference), ...callee };
    conferences.tellOthers(conference, callee.id, 'callControl:userJoined', news);
  }

  live.known('callControl:ACCEPTCALL', accept);
  live.known('callControl:ACCEPTMULTIPOINTCALL', acceptMultipoint);

  for (const event of ['DECLINECALL', 'DECLINEMULTIPOINTCALL', 'BUSY'] as const) {
    live.known(`callControl:${event}`, ({ to }, { id }) => {
      const invitation = invitations.find(idOf(to), id);
      if (!invitation) return;
      tellCaller(invitation, event, { method: event === 'BUSY' ? 'BUSY' : 'CANCEL' });
      if (event === 'BUSY') invitations.miss(invitation);
      else invitations.close(invitation);
    });
  }

  for (const event of ['CALLCANCEL', 'MULTIPOINTCALLCANCEL'] as const) {
    live.known(`callControl:${event}`, ({ to }, { id }) => {
      const invitation = invitations.find(id, idOf(to));
      if (invitation) invitations.withdraw(invitation);
    });
  }

  // Both sides send it, with the invitation as it was; `from` is the caller's word only when the callee speaks.
  live.known('callControl:INVITETIMEOUT', ({ from, to }, { id }) => {
    const invitation = idOf(to) === id ? invitations.find(idOf(from), id) : invitations.find(id, idOf(to));
    if (invitation) invitations.miss(invitation);
  });

  live.known('callControl:PUSHCALLACCEPT', (message, sender, client) => {
    const invitation = invitations.find(textOf(message.acceptFrom), sender.id);
    if (!invitation?.isPushed) return sayItIsOver(message, sender, client);
    presence.send(invitation.caller.id, 'callControl:PUSHCALLACCEPTED', { from: invitation.callee });
  });

  live.known('callControl:PUSHCALLDECLINE', ({ acceptFrom }, { id }) => {
    const invitation = invitations.find(textOf(acceptFrom), id);
    if (!invitation?.isPushed) return;
    invitations.close(invitation);
    presence.send(invitation.caller.id, 'callControl:PUSHCALLDECLINED', { from: invitation.callee });
  });
};
