import type { Received } from '../../../../src/protocol/connection.ts';
import type { CallAnswer } from '../../../../src/protocol/ringing.ts';
import { fieldsOf, textOf } from '../../../core/fieldsOf.ts';
import type { LiveFamily } from '../../../core/live.ts';
import type { Sender } from '../../../core/people/presence.ts';
import type { Client } from '../../../core/sockets.ts';
import { createConferences } from '../conference/conferences.ts';
import { memberOf, membersOf } from '../conference/memory.ts';
import { createEntries } from './entries.ts';
import { answerOf, createInvitations, type Invitation } from './invitations.ts';

const idOf = (party: unknown) => textOf(fieldsOf(party).id);

function roleIn(sent: unknown): Pick<CallAnswer['from'], 'role'> {
  const { role } = fieldsOf(sent);
  return role === 'sender' || role === 'receiver' ? { role } : {};
}

/** What the two parties of an open invitation tell each other. Nobody else has a say. */
export const answering: LiveFamily = (live, { presence, service }) => {
  const conferences = service(createConferences);
  const entries = service(createEntries);
  const invitations = service(createInvitations);

  live.known('callControl:callInformation', ({ callID }, _, client) => {
    const call = typeof callID === 'string' ? callID : undefined;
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

  /** Tells somebody who accepted too late that the call is over, so that they don't wait. */
  function sayItIsOver({ to }: { to?: unknown }, sender: Sender, client: Client) {
    const caller = { id: idOf(to), name: textOf(fieldsOf(to).name) };
    client.emit('callControl:CALLCANCEL', answerOf(caller, sender, 'CANCEL'));
  }

  function accept(message: Received<'callControl:ACCEPTCALL'>, sender: Sender, client: Client) {
    const invitation = invitations.find(idOf(message.to), sender.id);
    if (invitation?.answered) {
      invitations.close(invitation);
      return invitation.answered('accepted');
    }
    const roles = { from: roleIn(message.from), to: roleIn(message.to) };
    if (!invitation || !entries.connect(invitation, { sender, client }, roles))
      sayItIsOver(message, sender, client);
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
      from: { ...callee, ...roleIn(message.from) },
      body: { callID: conference.callID },
    });
    entries.letIn(conference, [{ sender: { ...sender, name: callee.name }, client }], 'multipointCallJoined');
    conferences.tellOfNewcomer(conference, callee);
  }

  live.known('callControl:ACCEPTCALL', accept);
  live.known('callControl:ACCEPTMULTIPOINTCALL', acceptMultipoint);

  for (const event of ['DECLINECALL', 'DECLINEMULTIPOINTCALL', 'BUSY'] as const) {
    live.known(`callControl:${event}`, ({ to }, { id }) => {
      const invitation = invitations.find(idOf(to), id);
      if (!invitation) return;
      tellCaller(invitation, event, { method: event === 'BUSY' ? 'BUSY' : 'CANCEL' });
      if (event === 'BUSY') invitations.miss(invitation, 'busy');
      else invitations.close(invitation, 'declined');
    });
  }

  for (const event of ['CALLCANCEL', 'MULTIPOINTCALLCANCEL'] as const) {
    live.known(`callControl:${event}`, ({ to }, sender) => {
      const invitation = invitations.find(sender.id, idOf(to));
      if (invitation) return invitations.withdraw(invitation);
      // The callee accepted at the same moment, and would stay alone in a call that the caller has given up.
      const { conference, call } = conferences.callWith(idOf(to), sender) ?? {};
      // Ringing may have led the caller into a call that is planned, or to which others were asked: it stays open for them.
      const isRung = conference?.state.type === 'base' && !call?.invited?.length && event === 'CALLCANCEL';
      if (isRung && memberOf(conference, sender.id) && membersOf(conference).length === 2)
        conferences.terminate(conference);
    });
  }

  // Both sides send this event with the invitation as it was, so `from` is the caller, whoever sends it.
  live.known('callControl:INVITETIMEOUT', ({ from, to }, { id }) => {
    const isCallee = idOf(to) === id;
    const invitation = isCallee ? invitations.find(idOf(from), id) : invitations.find(id, idOf(to));
    if (!invitation) return;
    if (invitation.isProlonged && !isCallee) invitations.withdraw(invitation);
    else invitations.miss(invitation);
  });

  live.known('callControl:PUSHCALLACCEPT', (message, sender, client) => {
    const invitation = invitations.find(textOf(message.acceptFrom), sender.id);
    if (!invitation) return sayItIsOver(message, sender, client);
    presence.send(invitation.caller.id, 'callControl:PUSHCALLACCEPTED', { from: invitation.callee });
  });

  live.known('callControl:PUSHCALLDECLINE', ({ acceptFrom }, { id }) => {
    const invitation = invitations.find(textOf(acceptFrom), id);
    if (!invitation) return;
    invitations.close(invitation, 'declined');
    presence.send(invitation.caller.id, 'callControl:PUSHCALLDECLINED', { from: invitation.callee });
  });
};
