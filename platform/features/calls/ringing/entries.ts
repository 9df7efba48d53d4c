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
  /** For the caller: the acceptance that they are sent before they enter. */
  answer?: CallAnswer;
}

/** The call that somebody was told to enter. The message may have gone into a dead line. */
interface News {
  callID: string;
  since: number;
  /**
   * The expert who entered the customer's number. It is set for service sessions only, which both sides enter by
   * themselves. People who were rung are in the call already.
   */
  callerID?: string;
  event?: 'callJoined' | 'multipointCallJoined';
  /** For the caller: the acceptance that they were sent before they entered. */
  answer?: CallAnswer;
}

/** In ms. For so long after the message a person is expected to be on their way into the call. */
const LONGEST_WAY = 30_000;
/** In ms. For so long the invitation to a service session is repeated when their client comes back. */
const LONGEST_SESSION_CALL = 120_000;

/** Takes people into calls for which they rang or were called, also when their line breaks on the way. */
export function createEntries({ presence, service }: Pick<Platform, 'presence' | 'service'>) {
  const calls = service(createCalls);
  const conferences = service(createConferences);
  const invitations = service(createInvitations);
  /** By the id of the person who was told, until they leave the call. */
  const told = new Map<string, News>();

  function note(id: string, fields: Omit<News, 'since'>) {
    const news = { ...fields, since: steadyNow() };
    told.set(id, news);
    setTimeout(() => told.get(id) === news && told.delete(id), LONGEST_SESSION_CALL).unref();
  }
  conferences.onMember(({ _id }, { id }, isThere) => {
    if (!isThere && told.get(id)?.callID === _id) told.delete(id);
  });

  const isOnTheWay = ({ since }: News) => steadyNow() - since < LONGEST_WAY;

  /** The service session that somebody was called into, as long as they haven't entered it. */
  function sessionAwaiting(id: string) {
    const { callID = '', callerID } = told.get(id) ?? {};
    const conference = conferences.find(callID);
    const call = callerID && !(conference && memberOf(conference, id)) ? calls.get(callID) : undefined;
    return call?.endedAt ? undefined : call;
  }

  presence.onArrival((id, isNewPage) => {
    const news = told.get(id);
    const registered = presence.clientOf(id);
    if (!news || !registered) return;
    const { client } = registered;
    const session = sessionAwaiting(id);
    if (session) {
      const { _id: callID, defaultInvitationID } = session;
      client.emit('callControl:serviceSessionRequested', { callID, defaultInvitationID, isRepeated: true });
      return;
    }
    const conference = conferences.find(news.callID);
    const member = conference && memberOf(conference, id);
    // Somebody who loads the client anew has given up the call that they accepted.
    if (isNewPage || !member) return void told.delete(id);
    const isSeen = participantIn(conference.state, 'activeArea', id) !== undefined;
    if (isSeen || conferences.isIn(conference, id) || !isOnTheWay(news)) return;
    // A caller's client that has withdrawn the call meanwhile sees by this answer that it must leave.
    if (news.answer) client.emit('callControl:ACCEPTCALL', news.answer);
    client.emit(
      `callControl:${news.event ?? 'callJoined'}`,
      callJoined(conference, member, client, conferences),
    );
  });

  function letIn(conference: Conference, people: Entrant[], event: NonNullable<News['event']>) {
    for (const { sender } of people) conferences.admit(conference, sender);
    // Everybody enters before anybody is told, so that each is told of the others.
    const entries = people.map(({ sender, client, answer }) => ({
      client,
      answer,
      member: conferences.enter(conference, sender),
    }));
    for (const { client, member, answer } of entries) {
      if (!member) continue;
      note(member.id, { callID: conference.callID, event, answer });
      client.emit(`callControl:${event}`, callJoined(conference, member, client, conferences));
    }
  }

  return {
    letIn,
    /** Starts a call between the two people of an invitation. Returns false when that isn't possible any more. */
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
    /** Notes that these people have been called into a service session. */
    noteCalled(people: string[], callerID: string, callID: string) {
      for (const id of people) note(id, { callID, callerID });
    },
    /** Whether another than `callerID` rings them, is rung by them, or has just called them into a service session. */
    isWanted: (id: string, callerID: string) =>
      invitations.isEngaged(id, callerID) ||
      (told.get(id)?.callerID !== callerID && sessionAwaiting(id) !== undefined),
  };
}
