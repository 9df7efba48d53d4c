import type { Party, Received } from '../../../../src/protocol/connection.ts';
import type { CallAnswer } from '../../../../src/protocol/ringing.ts';
import { fieldsOf, textOf } from '../../../core/fieldsOf.ts';
import type { LiveFamily } from '../../../core/live.ts';
import type { Sender } from '../../../core/people/presence.ts';
import type { Client } from '../../../core/sockets.ts';
import { steadyNow } from '../../../core/time.ts';
import { callJoined } from '../callJoined.ts';
import { createCalls } from '../calls.ts';
import { createConferences, type Conference } from '../conference/conferences.ts';
import { participantIn } from '../conference/state.ts';
import { answerOf, createInvitations, type Invitation } from './invitations.ts';

/** Somebody's way into a call that they were rung for. */
interface Entry {
  callID: string;
  event: 'callJoined' | 'multipointCallJoined';
  since: number;
  /** Their line broke since. */
  wasCutOff: boolean;
  /** What the caller was told first. */
  answer?: CallAnswer;
}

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
  /** So long after the acceptance somebody whose line broke just then still expects the call. */
  const longestSurprise = patience / 3;
  /** The call that each was last let into from here. */
  const entered = new Map<string, Entry>();

  function letIn(
    conference: Conference,
    people: { sender: Sender; client: Client }[],
    event: Entry['event'],
  ) {
    for (const { sender } of people) conferences.admit(conference, sender);
    // All enter before any is told: each learns of the other.
    const entries = people.map(({ sender, client }) => ({
      client,
      member: conferences.enter(conference, sender),
    }));
    for (const { client, member } of entries) {
      if (!member) continue;
      entered.set(member.id, {
        callID: conference.call._id,
        event,
        since: steadyNow(),
        wasCutOff: false,
      });
      client.emit(`callControl:${event}`, callJoined(conference, member, client, conferences));
    }
  }

  presence.onLeave((id) => {
    const entry = entered.get(id);
    if (entry) entry.wasCutOff = true;
  });

  // The news of the call may have gone into a line that was dead. Who doesn't follow it now has given the call up, and
  // would stay in it unseen.
  presence.onReturn((id, isSamePage) => {
    const entry = entered.get(id);
    // A client that has just started registers twice, the second time perhaps in the call.
    if (!entry?.wasCutOff) return;
    const { callID, event, since, answer } = entry;
    const missed = () => {
      const conference = conferences.find(callID);
      const isUnseen = conference?.members.has(id) && !participantIn(conference.state, 'activeArea', id);
      return isUnseen ? conference : undefined;
    };
    const conference = missed();
    const registered = presence.clientOf(id);
    const isExpected = isSamePage && steadyNow() - since < longestSurprise;
    if (conference && registered && isExpected) {
      const { client, sender } = registered;
      // Not admitted anew: the name that was let in stays, and who was removed stays out.
      const member = conferences.enter(conference, sender);
      if (member) {
        // Who has withdrawn the call meanwhile leaves it by this.
        if (answer) client.emit('callControl:ACCEPTCALL', answer);
        client.emit(`callControl:${event}`, callJoined(conference, member, client, conferences));
        entered.set(id, { ...entry, wasCutOff: false });
      }
    }
    const latest = entered.get(id);
    const leaveUnlessAsked = () => {
      if (entered.get(id) !== latest) return;
      entered.delete(id);
      const left = missed();
      if (!left) return;
      conferences.leave(left, id);
      presence.send(id, 'callControl:terminateCall', { callID });
    };
    setTimeout(leaveUnlessAsked, latest === entry ? longestDoubt : patience).unref();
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
    event: 'ACCEPTMULTIPOINTCALL' | 'DECLINECALL' | 'DECLINEMULTIPOINTCALL' | 'BUSY',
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
    const answer = {
      ...answerOf(invitation.callee, invitation.caller, 'OK'),
      from: withRole(invitation.callee, message.from),
      to: withRole(invitation.caller, message.to),
    };
    caller.client.emit('callControl:ACCEPTCALL', answer);
    const call = calls.about(calls.create(owner, {}), invitation.payload);
    const conference = conferences.open(call._id);
    if (!conference) return;
    letIn(conference, [caller, { sender, client }], 'callJoined');
    const entry = entered.get(caller.sender.id);
    if (entry) entry.answer = answer;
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
    const isCallee = idOf(to) === id;
    const invitation = isCallee ? invitations.find(idOf(from), id) : invitations.find(id, idOf(to));
    if (!invitation) return;
    if (invitation.isProlonged && !isCallee) invitations.withdraw(invitation);
    else invitations.miss(invitation);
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
