import type { CalledAgain } from '../../../../src/protocol/calls.ts';
import { LONGEST_ABSENCE } from '../../../../src/protocol/conference.ts';
import type { Party } from '../../../../src/protocol/connection.ts';
import type { CallAnswer, CallInvite } from '../../../../src/protocol/ringing.ts';
import type { Sender } from '../../../core/people/presence.ts';
import type { Platform } from '../../../core/platform.ts';
import type { StoredUser } from '../../../core/records.ts';
import { steadyNow } from '../../../core/time.ts';
import { createConferences } from '../conference/conferences.ts';
import { memberOf, type Conference } from '../conference/memory.ts';
import { participantIn } from '../conference/state.ts';
import { createMissedCalls } from '../missedCalls.ts';
import { wayTo, type Callee } from './way.ts';

export interface Invitation extends Pick<CallInvite, 'origin' | 'payload'> {
  caller: Party;
  callee: Party;
  /** The running call into which they are invited, if it isn't a new one. */
  callID?: string;
  /** Whether it rings, or what it waits for. Not set before it has been sent. */
  phase?: Phase;
  /** The server has sent the invitation for the caller, whose client waits for no answer. */
  isUnattended?: boolean;
  /**
   * Set when the caller has entered a service number. The answer then starts a service session in place of a usual
   * call.
   */
  answered?(answer: 'accepted' | CalledAgain): void;
  /** When it rang first. By this date the callee's client recognises an invitation that it has answered. */
  date?: string;
  /** The callee was rung anew after a lost line, and would let it ring for longer than the caller waits. */
  isProlonged?: boolean;
}

type Phase =
  | 'ringing'
  /** The callee's line is lost, perhaps only for a moment. */
  | 'cutOff'
  /** Their phone is being woken. */
  | 'waking';

export const partyOf = ({ id, name }: Party): Party => ({ id, name });

export const answerOf = (from: Party, to: Party, method: CallAnswer['method']): CallAnswer => ({
  from: partyOf(from),
  to: partyOf(to),
  date: new Date().toISOString(),
  method,
});

/** Whether it calls somebody back into the call that they left. */
const isWayBack = ({ callID, isUnattended }: Invitation) => callID !== undefined && isUnattended === true;

const keyOf = (callerID: string, calleeID: string) => JSON.stringify([callerID, calleeID]);

type Needs = Pick<Platform, 'notifications' | 'presence' | 'records' | 'service' | 'settings'>;

/** Keeps each invitation to a call until it is answered or its time is over. */
export function createInvitations(needs: Needs) {
  const { notifications, presence, records, service, settings } = needs;
  const { patience = LONGEST_ABSENCE } = settings;
  const limits: Record<Phase, number> = {
    // This is a little longer than the clients let it ring.
    ringing: 20_000,
    waking: 35_000,
    // A phone that changes its network is back by then.
    cutOff: patience / 18,
  };
  const conferences = service(createConferences);
  const missedCalls = service(createMissedCalls);
  const open = new Map<string, { invitation: Invitation; timer: NodeJS.Timeout }>();

  /** A guest has none. */
  const accountOf = (email: string) => records.users.where('email', email).at(0);
  const all = () => [...open.values()].map(({ invitation }) => invitation);
  const find = (callerID: string, calleeID: string) => open.get(keyOf(callerID, calleeID))?.invitation;

  function close({ caller, callee, callID, answered }: Invitation, outcome?: CalledAgain) {
    const key = keyOf(caller.id, callee.id);
    clearTimeout(open.get(key)?.timer);
    open.delete(key);
    if (callID) conferences.noteRinging(callID, callee.id, outcome);
    if (outcome) answered?.(outcome);
  }

  /** Closes the invitation, and notifies the callee of a missed call. */
  function miss(invitation: Invitation, outcome: CalledAgain = 'unanswered') {
    const { callee, caller } = invitation;
    const account = accountOf(callee.id);
    close(invitation, outcome);
    if (outcome === 'unreachable' && isWayBack(invitation)) showWayBack(invitation, account);
    else missedCalls.note(caller, account);
  }

  /** A notification leads them into the call, for as long as it runs. */
  function showWayBack({ caller, callID: call = '' }: Invitation, account?: StoredUser) {
    const inviteID = conferences.find(call)?.state.inviteID;
    if (!account || !inviteID) return;
    notifications.notify(account, 'conference_invite', { partner: { name: caller.name }, call, inviteID });
  }

  /** Does nothing when the invitation has been answered meanwhile. */
  function withdraw(invitation: Invitation) {
    const { caller, callee, callID } = invitation;
    if (find(caller.id, callee.id) !== invitation) return;
    const event = callID ? 'MULTIPOINTCALLCANCEL' : 'CALLCANCEL';
    presence.send(callee.id, `callControl:${event}`, answerOf(caller, callee, 'CANCEL'));
    miss(invitation);
  }

  function enter(invitation: Invitation, phase: Phase, otherwise = withdraw) {
    const { caller, callee, callID } = invitation;
    const key = keyOf(caller.id, callee.id);
    clearTimeout(open.get(key)?.timer);
    invitation.phase = phase;
    open.set(key, { invitation, timer: setTimeout(otherwise, limits[phase], invitation).unref() });
    if (callID) conferences.noteRinging(callID, callee.id, 'ringing');
  }

  function ring(invitation: Invitation) {
    const { caller, callee, callID, origin, payload } = invitation;
    const date = (invitation.date ??= new Date().toISOString());
    enter(invitation, 'ringing');
    presence.send(callee.id, callID ? 'callControl:MULTIPOINTCALLINVITE' : 'callControl:CALLINVITE', {
      ...answerOf(caller, callee, 'OK'),
      date,
      method: 'INVITE',
      origin,
      payload,
      body: callID ? { callID } : undefined,
    });
  }

  function wake(invitation: Invitation) {
    const { caller, callee, callID } = invitation;
    const account = accountOf(callee.id);
    enter(invitation, 'waking', isWayBack(invitation) ? giveUp : withdraw);
    presence.send(caller.id, 'callControl:PUSHCALLSTART', { to: callee, multi: Boolean(callID) });
    const metadata = { callerId: caller.id, callerName: caller.name };
    const isUnheard = () => find(caller.id, callee.id) === invitation && invitation.phase === 'waking';
    // Whoever goes on with another device is rung there by then.
    queueMicrotask(() => {
      if (account && isUnheard()) notifications.push(account, { category: 'call', metadata }, isUnheard);
    });
  }

  function giveUp(invitation: Invitation) {
    if (!invitation.isUnattended) presence.send(invitation.caller.id, 'callControl:USERNOTPRESENT');
    miss(invitation, 'unreachable');
  }

  function calleeNow(id: string): Callee {
    const account = accountOf(id);
    const { client, lostAt = -Infinity } = presence.whereabouts(id) ?? {};
    return {
      // The demo's colleagues, who only look online, let it ring.
      isThere: client !== undefined || (account && presence.isOnline(account)),
      hasPhoneApp: Boolean(account?.pushInfo?.length),
      isCutOff: steadyNow() - lostAt < limits.cutOff,
    };
  }

  /** Rings at the callee's client, wakes their phone, or tells the caller that they can't be reached. */
  function reach(invitation: Invitation) {
    const way = wayTo(calleeNow(invitation.callee.id));
    if (way === 'wake') wake(invitation);
    else if (way === 'wait') enter(invitation, 'cutOff', giveUp);
    else if (way === 'unreachable') giveUp(invitation);
    else ring(invitation);
  }

  presence.onLeave((id, forGood) => {
    for (const invitation of all()) {
      const { answered, caller, callee, phase } = invitation;
      if (caller.id === id) {
        const lost = presence.whereabouts(id);
        const isStillAway = () => presence.whereabouts(id) === lost;
        // An expert who has entered a number is led into the session also over another line.
        if (forGood || !answered) withdraw(invitation);
        else setTimeout(() => isStillAway() && withdraw(invitation), limits.cutOff).unref();
      }
      // A phone that is locked while it rings closes its line by itself, and has to be woken.
      if (callee.id === id && phase === 'ringing') reach(invitation);
    }
  });

  conferences.onMember(({ _id }, { id }, isThere) => {
    for (const invitation of all()) {
      const { answered, caller, callee, callID } = invitation;
      // The customer would come into an empty session, because the expert has taken another call meanwhile. That call has
      // to begin first: the expert's client would take the refusal for its own.
      if (isThere && answered && caller.id === id) queueMicrotask(() => withdraw(invitation));
      if (callee.id !== id) continue;
      // A callee who has entered the call in another way hasn't missed it.
      if (isThere && callID === _id) close(invitation);
    }
  });

  // The callee is back: over a new line, on another device, or with the phone that was woken.
  presence.onArrival((id) => {
    for (const invitation of all()) {
      const { answered, caller, callee, phase } = invitation;
      // Colleagues' clients stop ringing when the caller's line is lost, so they ring anew.
      if (answered && caller.id === id && phase === 'ringing') ring(invitation);
      if (callee.id !== id || (phase !== 'cutOff' && phase !== 'waking')) continue;
      invitation.isProlonged = true;
      ring(invitation);
    }
  });

  /** Calls somebody who left a call back into it. */
  function inviteAgain(conference: Conference, inviter: Party, id: string) {
    const absent = participantIn(conference.state, 'absentArea', id);
    if (!absent || memberOf(conference, id) || find(inviter.id, id)) return;
    const { callID } = conference;
    reach({ caller: partyOf(inviter), callee: partyOf(absent), callID, isUnattended: true });
  }

  /**
   * Rings a member whose page was loaded anew and hasn't led them back into the call, for example after an empty
   * battery.
   */
  function fetch(id: string) {
    for (const conference of conferences.withMember(id)) {
      if (conferences.isIn(conference, id)) continue;
      conferences.giveUpOn(conference, id);
      // Whoever is cut off themselves waits for nobody.
      const other = conference.state.activeArea.participants.find((one) => presence.clientOf(one.id));
      if (other) inviteAgain(conference, other, id);
    }
  }

  presence.onArrival((id, isNewPage) => {
    if (!isNewPage) return;
    const page = presence.clientOf(id)?.client;
    // Whoever has come once more meanwhile gets time again to say that they still take part.
    setTimeout(() => page === presence.clientOf(id)?.client && fetch(id), patience / 30).unref();
  });

  return {
    inviteAgain,
    accountOf,
    close,
    miss,
    reach,
    withdraw,
    /**
     * Ends what an expert's earlier service numbers still ring, except for `calleeID`. What became of it would be read as
     * the answer to the latest number.
     */
    giveUpNumbers(expertID: string, calleeID: string) {
      for (const invitation of all()) {
        const { answered, caller, callee } = invitation;
        if (!answered || caller.id !== expertID || callee.id === calleeID) continue;
        invitation.answered = undefined;
        withdraw(invitation);
      }
    },
    find,
    /** Whether somebody rings or is rung by another than `callerID`. */
    isEngaged: (id: string, callerID: string) =>
      all()
        .map(({ caller, callee }) => [caller.id, callee.id])
        .some((pair) => pair.includes(id) && !pair.includes(callerID)),
    /** How `caller` gets to somebody, and how they stand to the call in which that person is. */
    wayTo(id: string, caller: Sender, isExpecting?: boolean) {
      const { conference, standing: known } = conferences.callWith(id, caller) ?? {};
      // It counts only as long as it rings: who hasn't answered is no member, and a training has a door.
      const isRungIn = all().some(
        ({ callee, callID }) =>
          callee.id === caller.id && callID !== undefined && callID === conference?.callID,
      );
      const standing = isRungIn ? 'rung' : known;
      return { conference, standing, way: wayTo({ ...calleeNow(id), isExpecting }, standing) };
    },

    stop() {
      for (const invitation of all()) close(invitation);
    },
  };
}
