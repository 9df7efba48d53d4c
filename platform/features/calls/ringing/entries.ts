import { LONGEST_ABSENCE } from '../../../../src/protocol/conference.ts';
import type { CallAnswer } from '../../../../src/protocol/ringing.ts';
import type { Sender } from '../../../core/people/presence.ts';
import type { Platform } from '../../../core/platform.ts';
import type { Client } from '../../../core/sockets.ts';
import { steadyNow } from '../../../core/time.ts';
import { callJoined } from '../callJoined.ts';
import { createCalls } from '../calls.ts';
import { createConferences } from '../conference/conferences.ts';
import { memberOf, type Conference } from '../conference/memory.ts';
import { participantIn } from '../conference/state.ts';
import { answerOf, createInvitations, type Invitation } from './invitations.ts';

interface Entrant {
  sender: Sender;
  client: Client;
  /** What they were told before, if it was they who rang. */
  answer?: CallAnswer;
}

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

/** Takes people into calls for which they rang or were rung, also when their line breaks on the way. */
export function createEntries({
  presence,
  service,
  settings: { patience = LONGEST_ABSENCE },
}: Pick<Platform, 'presence' | 'service' | 'settings'>) {
  /** After its return a client says at once whether it is still in a call, but perhaps over a slow line. */
  const longestDoubt = patience / 9;
  const calls = service(createCalls);
  const conferences = service(createConferences);
  const invitations = service(createInvitations);
  /** So long after the acceptance somebody whose line broke just then still expects the call. */
  const longestSurprise = patience / 3;
  /** The call that each was last let into from here. */
  const entered = new Map<string, Entry>();

  function letIn(conference: Conference, people: Entrant[], event: Entry['event']) {
    for (const { sender } of people) conferences.admit(conference, sender);
    // All enter before any is told: each learns of the other.
    const entries = people.map(({ sender, client, answer }) => ({
      client,
      answer,
      member: conferences.enter(conference, sender),
    }));
    for (const { client, member, answer } of entries) {
      if (!member) continue;
      entered.set(member.id, {
        callID: conference.callID,
        event,
        since: steadyNow(),
        wasCutOff: false,
        answer,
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
      const isUnseen =
        conference && memberOf(conference, id) && !participantIn(conference.state, 'activeArea', id);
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

  return {
    letIn,
    /** A call of the two whom an invitation names. False when it leads to none any more. */
    connect(
      invitation: Invitation,
      callee: Entrant,
      { from, to }: Partial<Record<'from' | 'to', Pick<CallAnswer['from'], 'role'>>> = {},
    ): boolean {
      const caller = presence.clientOf(invitation.caller.id);
      const owner = caller?.sender.user;
      if (invitation.callID || !owner) return false;
      invitations.close(invitation);
      const accepted = answerOf(invitation.callee, invitation.caller, 'OK');
      const answer = { ...accepted, from: { ...accepted.from, ...from }, to: { ...accepted.to, ...to } };
      caller.client.emit('callControl:ACCEPTCALL', answer);
      const call = calls.create(owner, {});
      calls.concern(call._id, invitation.payload);
      const conference = conferences.open(call._id);
      if (conference) letIn(conference, [{ ...caller, answer }, callee], 'callJoined');
      return true;
    },
    /** Who asks after the call is in it, though the screen may still be on its way. */
    noteAsked(id: string, callID: string) {
      if (entered.get(id)?.callID === callID) entered.delete(id);
    },
  };
}
