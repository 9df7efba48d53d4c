import type { Callee, CallPayload, ServerSignals } from '../../../protocol/ringing.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import type { Line } from '../../../shared/line.ts';
import { state, type Readable } from '../../../shared/state.ts';
import type { Auth } from '../auth/auth.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Toast } from '../overlays/toast.ts';
import type { Logger } from '../reports/logger.ts';
import type { Socket } from '../server/socket.ts';
import type { PageRecords } from '../start/pageRecords.ts';
import type { Texts } from '../texts/texts.ts';
import type { CallFacts } from './callState.ts';
import { shownName } from './partyOf.ts';
import {
  IDLE,
  isQuiet,
  PUSH_TIME,
  signal,
  TIME_LIMITS,
  type Effect,
  type Ringing,
  type ServerSignal,
  type Signalling,
  type SignallingEvent,
} from './signalling.ts';

/** People ring each other. Dialogs and sounds follow `ringing`. */
export interface CallRinging {
  ringing: Readable<Ringing>;
  /** The person has accepted a call by its push message, and the caller's invitation hasn't come yet. */
  isAwaited: Readable<boolean>;
  /** Rings somebody, into the running call if there is one. `payload` is the machine that the call is about. */
  openDialogAndCallUser(callee: Callee, payload?: CallPayload | null): void;
  /** Withdraws this client's invitation, or closes the message that it was refused. */
  sendCallInviteCancel(): void;
  acceptCall(): void;
  declineCall(): void;
}

export interface RingingNeeds {
  socket: Pick<Socket, 'on' | 'emit' | 'connected'>;
  auth: Pick<Auth, 'getCurrentUser'>;
  line: Line;
  page: Pick<PageRecords, 'callTrigger'>;
  broadcasts: Broadcasts;
  logger: Pick<Logger, 'custom'>;
  texts: Pick<Texts, 't'>;
  toast: Pick<Toast, 'show'>;
}

const SERVER_SIGNALS = [
  'CALLINVITE',
  'MULTIPOINTCALLINVITE',
  'CALLCANCEL',
  'MULTIPOINTCALLCANCEL',
  'DECLINECALL',
  'DECLINEMULTIPOINTCALL',
  'ACCEPTCALL',
  'ACCEPTMULTIPOINTCALL',
  'BUSY',
  'USERABSENCE',
  'USERNOTPRESENT',
  'REDIRECTCALL',
  'PUSHCALLSTART',
  'PUSHCALLACCEPTED',
  'PUSHCALLDECLINED',
] as const satisfies (keyof ServerSignals)[];

/** Passes each event to `signal`, and carries out the effects that it returns. */
export function createRinging(
  { socket, auth, line, page, broadcasts, logger, texts, toast }: RingingNeeds,
  call: Pick<CallFacts, 'getCallID' | 'getCurrentUserOrId' | 'getRole' | 'setRole'> & {
    hangUp(): void;
    /** The next call needs a page of its own. */
    leavePage(): Promise<unknown>;
    isAlone(): boolean;
    isCallActive(callID: string): Promise<boolean>;
  },
): CallRinging & { interrupt(): void; isRinging(): boolean } {
  const log = logger.custom('call');
  const ringing = state(IDLE);
  let expected: Signalling['expected'];
  let timer: ReturnType<typeof setTimeout> | undefined;
  let withdrawNotice = () => {};
  const isAwaited = state(false);
  let patience: ReturnType<typeof setTimeout> | undefined;

  function awaitCaller() {
    const isSo = Boolean(page.callTrigger?.accepted || expected?.isAccepted);
    if (isSo === isAwaited.get()) return;
    isAwaited.set(isSo);
    clearTimeout(patience);
    if (isSo) patience = setTimeout(giveUp, PUSH_TIME);
  }

  function stopAwaiting() {
    expected = undefined;
    page.callTrigger = null;
    awaitCaller();
  }

  function giveUp() {
    stopAwaiting();
    toast.show({ text: 'views.provide.alert.couldNotConnect' });
  }

  function carryOut(effect: Effect) {
    if ('emit' in effect) {
      const { name, record } = effect.emit;
      const say = () => {
        log(name);
        socket.emit(`callControl:${name}`, record);
      };
      if (socket.connected) return say();
      // An answer that waited in the socket would count for the caller's next call.
      const call = ringing.get();
      if (call.phase !== 'accepted') return;
      const stop = line.onBack(() => {
        stop();
        if (call === ringing.get()) say();
      });
    } else if ('broadcast' in effect) {
      broadcasts.send(`callControl:${effect.broadcast.name}`, effect.broadcast.record);
    } else if ('role' in effect) {
      call.setRole(effect.role);
    } else if ('toast' in effect) {
      const { about } = effect;
      const text = about ? `${shownName(texts.t, about)} ${texts.t(effect.toast)}` : effect.toast;
      withdrawNotice = toast.show({ text });
    } else {
      call.hangUp();
      if (effect.accepts) void call.leavePage().then(() => happen({ name: 'accept' }));
    }
  }

  function happen(event: SignallingEvent) {
    const step = signal({ ringing: ringing.get(), expected }, event, {
      me: call.getCurrentUserOrId(),
      userRole: auth.getCurrentUser().role,
      callID: call.getCallID(),
      isAlone: call.isAlone(),
      role: call.getRole(),
      isConnected: socket.connected,
      now: Date.now(),
    });
    expected = step.expected;
    if (step.ringing !== ringing.get()) {
      clearTimeout(timer);
      const limit = TIME_LIMITS[step.ringing.phase];
      if (limit) timer = setTimeout(() => happen({ name: 'timeUp' }), limit);
      // The call comes again after a lost line, so the message that the caller can't be reached goes.
      if (!isQuiet(step.ringing)) withdrawNotice();
      ringing.set(step.ringing);
    }
    awaitCaller();
    step.effects.forEach(carryOut);
  }

  /** Takes over the answer to a push message, which the person may have given before this client ran. */
  function allowIncomingPushCall() {
    const trigger = page.callTrigger;
    awaitCaller();
    if (!trigger || !line.isUp.get()) return;
    page.callTrigger = null;
    if (trigger.ready) happen({ name: 'pushAnswered', trigger });
  }

  let answers: Promise<unknown> | undefined;
  for (const name of SERVER_SIGNALS) {
    socket.on(`callControl:${name}`, async (record) => {
      const callID = name.endsWith('INVITE') && call.getCallID();
      // A call that ended while the line was away seems to run here until the server is asked.
      if (callID) answers = Promise.all([answers, call.isCallActive(callID)]).catch(() => {});
      // If a withdrawal overtook its invitation, it would ring for nobody.
      if (answers) await answers;
      // `signal` checks the fields that it reads.
      happen({ name, record: fieldsOf(record) } as ServerSignal);
    });
  }
  // A phone app that goes to sleep disconnects by itself, which is no lost line.
  socket.on('disconnect', (reason) =>
    happen({ name: reason === 'io client disconnect' ? 'cutOff' : 'lineLost' }),
  );
  for (const name of [
    'AUTH:RESET',
    'connection:otherInstanceLoggedIn',
    'callControl:TooManyCallsOpen',
  ] as const) {
    broadcasts.on(name, () => happen({ name: 'cutOff' }));
  }
  broadcasts.on('callControl:ActionNotPermitted', () => happen({ name: 'notPermitted' }));
  broadcasts.on('callControl:callEstablished', () => happen({ name: 'established' }));
  broadcasts.on('callControl:userJoined', ({ id }) => happen({ name: 'userJoined', id }));
  broadcasts.on('connection:userDisconnected', (user) =>
    happen({ name: 'userDisconnected', id: user?.email }),
  );
  broadcasts.on('callControl:callTrigger', allowIncomingPushCall);
  // A push message was answered while the client runs.
  document.addEventListener('callControl:callTrigger', () => broadcasts.send('callControl:callTrigger'));
  line.onBack(allowIncomingPushCall);

  awaitCaller();
  return {
    ringing,
    isAwaited,
    openDialogAndCallUser: (callee, payload) => happen({ name: 'call', callee, payload }),
    sendCallInviteCancel() {
      if (isAwaited.get()) stopAwaiting();
      happen({ name: 'withdraw' });
    },
    acceptCall: () => happen({ name: 'accept' }),
    declineCall: () => happen({ name: 'decline' }),
    interrupt: () => happen({ name: 'interrupted' }),
    isRinging: () => isAwaited.get() || !isQuiet(ringing.get()),
  };
}
