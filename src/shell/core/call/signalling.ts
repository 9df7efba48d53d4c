import type { CallRole } from '../../../protocol/calls.ts';
import type { Party } from '../../../protocol/connection.ts';
import type {
  CallAnswer,
  Callee,
  CallInvite,
  CallPayload,
  CallRedirect,
  ClientSignals,
  ServerSignals,
} from '../../../protocol/ringing.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import type { CallTrigger } from '../start/pageRecords.ts';
import { partyOf } from './partyOf.ts';

export const RINGING_TIME = 15_000;
export const PUSH_TIME = 30_000;
/**
 * In ms. After a call was declined by its push message, the invitation that follows is declined, too, if it comes within
 * this time.
 */
const DECLINED_TIME = 1000;

/** Why a call did not come about. */
export type Refusal = 'BUSY' | 'DECLINECALL' | 'DECLINEMULTIPOINTCALL' | 'USERABSENCE' | 'USERNOTPRESENT';

export interface Outgoing {
  /** `waking` waits for a sleeping phone, `woken` until it can ring; `refused` soon becomes `failed`, which is told. */
  phase: 'calling' | 'waking' | 'woken' | 'refused' | 'failed';
  /** The contact whom the person chose. */
  callee: Callee;
  /** The person whose client rings. When the call was forwarded, it is another than `callee`. */
  target: Callee;
  invite: CallInvite;
  isForwarded: boolean;
  refusal?: Refusal;
  /** The server's message with the refusal. */
  answer?: CallAnswer;
}

export interface Incoming {
  phase: 'ringing' | 'accepted';
  invite: CallInvite;
  isMultipoint: boolean;
}

/**
 * `withdrawn` is whom this person has stopped calling. If they accept all the same, the call is `unwanted`, and is left
 * as soon as it begins. `role`: a call that ended unanswered may still begin, with this role. `answered`: if this
 * invitation comes again, as after a lost line, it gets the same answer.
 */
interface Idle {
  phase: 'idle';
  withdrawn?: Callee;
  role?: CallRole;
  answered?: { invite: CallInvite; isAccepted: boolean };
}
type Quiet = Idle | { phase: 'unwanted' };

export type Ringing = Quiet | Outgoing | Incoming;

export interface Signalling {
  ringing: Ringing;
  /** The caller whose push message the person answered: the invitation that follows doesn't ring. */
  expected?: { id: string; until: number; isAccepted: boolean };
}

/** What the rest of the client knows at the moment of an event. */
export interface Surroundings {
  me: Party;
  /** The role of the person's account. */
  userRole?: string;
  /** Empty while no call runs. */
  callID: string;
  /** Nobody else is in the running call. */
  isAlone: boolean;
  role: CallRole;
  isConnected: boolean;
  now: number;
}

type Named<Messages> = { [Name in keyof Messages]: { name: Name; record: Messages[Name] } }[keyof Messages];

export type ServerSignal = Named<ServerSignals>;

export type SignallingEvent =
  | ServerSignal
  | { name: 'call'; callee: Callee; payload?: CallPayload | null }
  | { name: 'pushAnswered'; trigger: CallTrigger }
  | { name: 'userJoined' | 'userDisconnected'; id: string }
  | { name: 'accept' | 'decline' | 'withdraw' | 'timeUp' }
  /** `interrupted`: this client enters or leaves a call. `cutOff`: nothing that it says would arrive. */
  | { name: 'established' | 'interrupted' | 'cutOff' | 'lineLost' }
  /** The server takes no invitation from this client. */
  | { name: 'notPermitted' };

/** What the rest of the shell hears of the ringing. */
export interface SignallingNews
  extends
    Pick<ServerSignals, 'CALLINVITE' | 'CALLCANCEL' | 'MULTIPOINTCALLCANCEL' | 'ACCEPTCALL' | 'REDIRECTCALL'>,
    Record<Refusal, CallAnswer | undefined> {
  INVITETIMEOUT: undefined;
}

export type Effect =
  | { emit: Named<ClientSignals> }
  | { broadcast: Named<SignallingNews> }
  | { role: CallRole }
  /** A text key; `about` is the name that the sentence begins with. */
  | { toast: string; about?: string }
  /** With `accepts`, the event `accept` follows once this client is out of the call. */
  | { hangUp: true; accepts?: boolean };

export interface Step extends Signalling {
  effects: Effect[];
}

/** After so many milliseconds in a phase comes the event `timeUp`. Every new `ringing` starts the time anew. */
export const TIME_LIMITS: Partial<Record<Ringing['phase'], number>> = {
  calling: RINGING_TIME,
  ringing: RINGING_TIME,
  waking: PUSH_TIME,
  woken: 1000,
  refused: 500,
  accepted: 30_000,
  unwanted: 5000,
};

export const IDLE: Ringing = { phase: 'idle' };

const NO_CONNECTION = { toast: 'general.label.systemNotReachable' };
const NOTICE = 'dialog.contacts.incomingCall.notification';

export const isOutgoing = (ringing: Ringing): ringing is Outgoing => 'callee' in ringing;
const isIncoming = (ringing: Ringing): ringing is Incoming => 'isMultipoint' in ringing;
/** Nobody calls this person, and they call nobody. */
export const isQuiet = (ringing: Ringing): ringing is Quiet => !isOutgoing(ringing) && !isIncoming(ringing);
/** Whether the call may still be accepted. */
const isOpen = (ringing: Ringing): ringing is Outgoing =>
  ['calling', 'waking', 'woken'].includes(ringing.phase);
const isCallee = ({ id, email }: Callee, party: unknown) =>
  [id, email].some((address) => address !== undefined && address === fieldsOf(party).id);

/** The new state and its effects, or undefined for an event that doesn't concern this client. */
type Move = [Ringing, ...Effect[]] | undefined;

function answer(to: CallAnswer['to'], method: CallAnswer['method'], { me, now }: Surroundings): CallAnswer {
  return { from: me, to, date: new Date(now).toISOString(), method };
}

/** A running call keeps its role, whatever becomes of an invitation into it. */
const reset = ({ callID }: Surroundings): Effect[] => (callID ? [] : [{ role: 'sender' }]);

function sendCallInvite(
  parties: Pick<Outgoing, 'callee' | 'target' | 'isForwarded'>,
  content: Pick<CallInvite, 'origin' | 'payload'>,
  { me, userRole, callID, now }: Surroundings,
): [Ringing, ...Effect[]] {
  const { id, email, name = '', role } = parties.target;
  const invite: CallInvite = {
    from: me,
    to: { id: email ?? id ?? '', name },
    date: new Date(now).toISOString(),
    method: 'INVITE',
    ...content,
    ...(callID && { body: { callID } }),
  };
  const calling: Outgoing = { ...parties, phase: 'calling', invite };
  if (callID) return [calling, { emit: { name: 'MULTIPOINTCALLINVITE', record: invite } }];
  return [
    calling,
    { role: role === 'technician' && userRole !== 'technician' ? 'receiver' : 'sender' },
    { emit: { name: 'CALLINVITE', record: invite } },
  ];
}

function sendCallInviteCancel({ invite }: Outgoing, callee: Callee, around: Surroundings): Effect {
  const to = { id: callee.id ?? callee.email ?? '', name: callee.name ?? '' };
  const name = invite.body ? 'MULTIPOINTCALLCANCEL' : 'CALLCANCEL';
  return { emit: { name, record: answer(to, 'CANCEL', around) } };
}

function withdraw(call: Outgoing, around: Surroundings): [Ringing, ...Effect[]] {
  const { target } = call;
  return [{ phase: 'idle', withdrawn: target }, ...reset(around), sendCallInviteCancel(call, target, around)];
}

function acceptCall(call: Incoming, around: Surroundings): [Ringing, ...Effect[]] {
  if (around.callID) return [call, { hangUp: true, accepts: true }];
  const { invite, isMultipoint } = call;
  const isInTheField = around.userRole === 'technician' || around.userRole === 'customer';
  const role = isInTheField && !isMultipoint ? 'sender' : 'receiver';
  const record = { ...answer(invite.from, 'OK', around), from: { ...around.me, role } } as const;
  const to = { ...invite.from, role: role === 'sender' ? 'receiver' : 'sender' } as const;
  return [
    { phase: 'accepted', invite, isMultipoint },
    { role },
    isMultipoint
      ? { emit: { name: 'ACCEPTMULTIPOINTCALL', record: { ...record, body: invite.body } } }
      : { emit: { name: 'ACCEPTCALL', record: { ...record, to } } },
  ];
}

/** Takes over a second invitation of the caller who rings already: it came twice, or their line was lost. */
function ringAgain(former: Incoming, call: Incoming, around: Surroundings): Move {
  if (former.phase === 'ringing') return [call];
  return former.invite.date === call.invite.date ? undefined : acceptCall(call, around);
}

const decline = ({ invite, isMultipoint }: Incoming, around: Surroundings): Effect => ({
  emit: {
    name: isMultipoint ? 'DECLINEMULTIPOINTCALL' : 'DECLINECALL',
    record: answer(invite.from, 'CANCEL', around),
  },
});

/** Whether the person has accepted this very invitation, as far as they have answered it. */
function earlierAnswer(ringing: Ringing, { from, date }: CallInvite): boolean | undefined {
  const { invite, isAccepted } = (ringing.phase === 'idle' && ringing.answered) || {};
  return date && invite?.date === date && invite.from.id === from.id ? isAccepted : undefined;
}

const busy = ({ from }: CallInvite, around: Surroundings): Effect => ({
  emit: { name: 'BUSY', record: answer(from, 'BUSY', around) },
});

const unanswered = ({ callID, role }: Surroundings): Idle => ({ phase: 'idle', ...(!callID && { role }) });

const timedOut: Effect = { broadcast: { name: 'INVITETIMEOUT', record: undefined } };

const expired = ({ invite }: Outgoing | Incoming, around: Surroundings): Move => [
  unanswered(around),
  timedOut,
  { emit: { name: 'INVITETIMEOUT', record: invite } },
  ...reset(around),
];

function redirect(call: Outgoing, record: CallRedirect, around: Surroundings): Move {
  const { forward, payload } = record;
  const origin = partyOf(record.origin);
  if (!origin || typeof (forward?.email ?? forward?.id) !== 'string') return undefined;
  const parties = { callee: call.callee, target: forward, isForwarded: true };
  const [calling, ...inviting] = sendCallInvite(parties, { origin, payload }, around);
  return [
    calling,
    sendCallInviteCancel(call, origin, around),
    ...inviting,
    { broadcast: { name: 'REDIRECTCALL', record } },
  ];
}

function whileCalling(call: Outgoing, event: SignallingEvent, around: Surroundings): Move {
  const { phase, callee, target, isForwarded, invite } = call;
  switch (event.name) {
    case 'withdraw':
    case 'interrupted':
      return withdraw(call, around);
    case 'timeUp':
      if (phase === 'calling') return expired(call, around);
      if (phase === 'waking') return [...withdraw(call, around), timedOut];
      return sendCallInvite({ callee, target: invite.to, isForwarded }, { payload: {} }, around);
    case 'userJoined':
      return isCallee(target, event) ? [IDLE] : undefined;
    case 'REDIRECTCALL':
      return redirect(call, event.record, around);
    case 'PUSHCALLSTART':
      return isCallee(target, event.record.to) ? [{ ...call, phase: 'waking' }] : undefined;
    case 'PUSHCALLACCEPTED':
      return phase === 'waking' && isCallee(target, event.record.from)
        ? [{ ...call, phase: 'woken' }]
        : undefined;
    case 'PUSHCALLDECLINED':
      if (phase !== 'waking' || !isCallee(target, event.record.from)) return undefined;
      return [
        { ...call, phase: 'failed', refusal: 'DECLINECALL' },
        ...reset(around),
        { broadcast: { name: 'DECLINECALL', record: undefined } },
      ];
    case 'notPermitted':
      return [IDLE, ...reset(around), { toast: 'views.provide.alert.couldNotConnect' }];
    case 'USERABSENCE':
    case 'USERNOTPRESENT':
      return [{ ...call, phase: 'refused', refusal: event.name }, ...reset(around)];
    case 'BUSY':
    case 'DECLINECALL':
    case 'DECLINEMULTIPOINTCALL':
      if (!isCallee(target, event.record.from)) return undefined;
      return [{ ...call, phase: 'refused', refusal: event.name, answer: event.record }, ...reset(around)];
    case 'ACCEPTCALL':
    case 'ACCEPTMULTIPOINTCALL':
      // The call was accepted just before the time was up. A new state starts the time again, so that it can begin.
      return [{ ...call }, { broadcast: { name: 'ACCEPTCALL', record: event.record } }];
    default:
      return undefined;
  }
}

function afterRefusal(call: Outgoing, event: SignallingEvent): Move {
  const { name } = event;
  const hasCome = name === 'userJoined' && isCallee(call.target, event);
  if (name === 'withdraw' || name === 'interrupted' || hasCome) return [IDLE];
  if (name !== 'timeUp' || !call.refusal) return undefined;
  return [{ ...call, phase: 'failed' }, { broadcast: { name: call.refusal, record: call.answer } }];
}

function whileRung(call: Incoming, event: SignallingEvent, around: Surroundings): Move {
  const { from } = call.invite;
  const isRinging = call.phase === 'ringing';
  switch (event.name) {
    case 'accept':
      return isRinging ? acceptCall(call, around) : undefined;
    case 'decline':
      if (!isRinging) return undefined;
      return [
        { phase: 'idle', answered: { invite: call.invite, isAccepted: false } },
        decline(call, around),
        ...reset(around),
        { toast: `${NOTICE}.callDeclined` },
      ];
    case 'withdraw':
      return isRinging ? undefined : [{ phase: 'unwanted' }, ...reset(around)];
    case 'timeUp':
      if (isRinging) return expired(call, around);
      return [IDLE, ...reset(around), { toast: 'views.provide.alert.couldNotConnect' }];
    case 'established':
    case 'interrupted':
      return isRinging ? [IDLE] : undefined;
    case 'userDisconnected':
      if (!isRinging || event.id !== from.id) return undefined;
      return [IDLE, { toast: `${NOTICE}.notAvailableAnymore`, about: from.name }];
    case 'CALLCANCEL':
    case 'MULTIPOINTCALLCANCEL':
    case 'DECLINEMULTIPOINTCALL':
      if (event.record.from?.id !== from.id) return undefined;
      return [
        IDLE,
        ...reset(around),
        { broadcast: event },
        { toast: `${NOTICE}.userCancelledTheCall`, about: from.name },
      ];
    default:
      return undefined;
  }
}

function whileQuiet(quiet: Quiet, event: SignallingEvent): Move {
  if (quiet.phase === 'unwanted') {
    if (event.name === 'established') return [IDLE, { hangUp: true }];
    return event.name === 'timeUp' || event.name === 'interrupted' ? [IDLE] : undefined;
  }
  if (quiet.role && event.name === 'established') return [IDLE, { role: quiet.role }];
  if (quiet.role && event.name === 'interrupted') return [IDLE];
  const isTooLate =
    event.name === 'ACCEPTCALL' && quiet.withdrawn && isCallee(quiet.withdrawn, event.record.from);
  return isTooLate ? [{ phase: 'unwanted' }] : undefined;
}

/** Events that have the same effect in every phase. */
function inAnyPhase(ringing: Ringing, { name }: SignallingEvent, around: Surroundings): Move {
  if (name === 'established') return [IDLE];
  if (name !== 'cutOff' && name !== 'lineLost') return undefined;
  if (!isOpen(ringing) && !isIncoming(ringing)) return name === 'lineLost' ? undefined : [IDLE];
  if (name === 'cutOff') return [IDLE, ...reset(around)];
  // A short gap loses no call: the answer goes out as soon as the line is back.
  if (ringing.phase === 'ringing') return undefined;
  const answered = ringing.phase === 'accepted' ? { invite: ringing.invite, isAccepted: true } : undefined;
  return [{ ...unanswered(around), answered }, ...reset(around), NO_CONNECTION];
}

function inPhase(ringing: Ringing, event: SignallingEvent, around: Surroundings): Move {
  if (isIncoming(ringing)) return whileRung(ringing, event, around);
  if (!isOutgoing(ringing)) return whileQuiet(ringing, event);
  const { phase } = ringing;
  return phase === 'refused' || phase === 'failed'
    ? afterRefusal(ringing, event)
    : whileCalling(ringing, event, around);
}

/** Returns who calls whom after an event, and the effects to carry out. */
export function signal(before: Signalling, event: SignallingEvent, around: Surroundings): Step {
  const { ringing } = before;
  const expected = before.expected && around.now < before.expected.until ? before.expected : undefined;
  const isRinging = isOpen(ringing) || isIncoming(ringing);
  const step = ([next, ...effects]: NonNullable<Move> = [ringing]): Step => ({
    ringing: next,
    expected,
    effects,
  });

  switch (event.name) {
    case 'call': {
      // Their call came while this one was being prepared: both want it.
      const isCrossing = isIncoming(ringing) && !around.callID && isCallee(event.callee, ringing.invite.from);
      if (isCrossing) return step(whileRung(ringing, { name: 'accept' }, around));
      if (isRinging) return step();
      if (!around.isConnected) return step([ringing, NO_CONNECTION]);
      const { callee, payload } = event;
      return step(sendCallInvite({ callee, target: callee, isForwarded: false }, { payload }, around));
    }
    case 'CALLINVITE':
    case 'MULTIPOINTCALLINVITE': {
      const from = partyOf(event.record.from);
      if (!from) return step();
      const invite = { ...event.record, from };
      const call: Incoming = { phase: 'ringing', invite, isMultipoint: event.name !== 'CALLINVITE' };
      if (isIncoming(ringing) && invite.from.id === ringing.invite.from.id)
        return step(ringAgain(ringing, call, around));
      const news: Effect = { broadcast: { name: 'CALLINVITE', record: invite } };
      // The person has answered this caller's push message, and waits for nothing else.
      const isAnswered = invite.from.id === expected?.id;
      const settle = (move: Move): Step => (isAnswered ? { ...step(move), expected: undefined } : step(move));
      const isBusy = around.callID !== '' && !around.isAlone;
      const isWanted = isAnswered ? expected.isAccepted : earlierAnswer(ringing, invite);
      const isAccepted = isWanted === true && !isBusy;
      if (isAccepted && ringing.phase === 'ringing')
        return settle([...acceptCall(call, around), busy(ringing.invite, around), news]);
      const isCrossing = isOutgoing(ringing) && ringing.phase === 'calling' && isCallee(ringing.target, from);
      // Both ring each other, and not every server connects them by itself. So one of them accepts.
      if (isCrossing && !call.isMultipoint && !around.callID)
        return settle(from.id < around.me.id ? [...acceptCall(call, around), news] : [ringing]);
      if (isRinging || isBusy) return settle([ringing, busy(invite, around)]);
      if (isAccepted) return settle([...acceptCall(call, around), news]);
      if (isWanted === false) return settle([ringing, decline(call, around)]);
      return settle(call.isMultipoint ? [call] : [call, news]);
    }
    case 'pushAnswered': {
      const { id, name, accepted } = event.trigger;
      // The server has noticed that this phone woke, and the call rings here already: the answer counts for it.
      if (isIncoming(ringing) && ringing.invite.from.id === id)
        return step(whileRung(ringing, { name: accepted ? 'accept' : 'decline' }, around));
      const record = { acceptFrom: id, from: around.me, to: { id, name } };
      const answered = step([
        ringing,
        { emit: { name: accepted ? 'PUSHCALLACCEPT' : 'PUSHCALLDECLINE', record } },
      ]);
      const until = around.now + (accepted ? PUSH_TIME : DECLINED_TIME);
      return { ...answered, expected: { id, until, isAccepted: accepted } };
    }
    case 'CALLCANCEL':
    case 'MULTIPOINTCALLCANCEL': {
      const { from } = event.record;
      if (!expected?.isAccepted || from?.id !== expected.id) break;
      const notice = { toast: `${NOTICE}.userCancelledTheCall`, about: from.name };
      return { ...step([ringing, notice]), expected: undefined };
    }
  }
  return step(inPhase(ringing, event, around) ?? inAnyPhase(ringing, event, around));
}
