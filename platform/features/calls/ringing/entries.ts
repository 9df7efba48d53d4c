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

/** The call that somebody was told to come into. The news may have gone into a line that was dead. */
interface News {
  callID: string;
  since: number;
  /** Who entered the number. Both sides of a service session come by themselves; whoever was rung is in the call. */
  callerID?: string;
  event?: 'callJoined' | 'multipointCallJoined';
  /** What the caller was told first. */
  answer?: CallAnswer;
}

/** In ms. So long after the news somebody expects the call, and is expected in it. */
const LONGEST_WAY = 30_000;
/** In ms. Into a service session they may come later, as long as it runs. */
const LONGEST_SESSION_CALL = 120_000;

/** Takes people into calls for which they rang or were called, also when their line breaks on the way. */
export function createEntries({ presence, service }: Pick<Platform, 'presence' | 'service'>) {
  const calls = service(createCalls);
  const conferences = service(createConferences);
  const invitations = service(createInvitations);
  /** By the id of who was told, until they leave the call. */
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
    // Whoever loads the client anew has given up the call that they accepted.
    if (isNewPage || !member) return void told.delete(id);
    const isSeen = participantIn(conference.state, 'activeArea', id) !== undefined;
    if (isSeen || conferences.isIn(conference, id) || !isOnTheWay(news)) return;
    // Who has withdrawn the call meanwhile leaves it by this.
    if (news.answer) client.emit('callControl:ACCEPTCALL', news.answer);
    client.emit(
      `callControl:${news.event ?? 'callJoined'}`,
      callJoined(conference, member, client, conferences),
    );
  });

  function letIn(conference: Conference, people: Entrant[], event: NonNullable<News['event']>) {
    for (const { sender } of people) conferences.admit(conference, sender);
    // All enter before any is told: each learns of the other.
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
    /** A service session is on its way to these people. */
    noteCalled(people: string[], callerID: string, callID: string) {
      for (const id of people) note(id, { callID, callerID });
    },
    /** Whether another than `callerID` has just called them into a service session. */
    isAwaited(id: string, callerID: string) {
      const news = told.get(id);
      return (
        news !== undefined &&
        news.callerID !== callerID &&
        isOnTheWay(news) &&
        sessionAwaiting(id) !== undefined
      );
    },
  };
}
