import { expect, test } from 'vitest';

import {
  IDLE,
  signal,
  TIME_LIMITS,
  type Effect,
  type Signalling,
  type SignallingEvent,
  type Surroundings,
} from './signalling.ts';

const kim = { id: 'kim@example.com', name: 'Kim' };
const lee = { id: 'lee@example.com', name: 'Lee' };
const me = { id: 'me@example.com', name: 'Me' };

/** An event, milliseconds that pass, or a change around the client. */
type Happening = SignallingEvent | number | Partial<Surroundings>;

const heard = (name: string, record: object = {}) => ({ name, record }) as SignallingEvent;
const from = (party: object, name: string) => heard(name, { from: party });
const sentAt = (date: number) => heard('CALLINVITE', { from: kim, date });
const call = (role = 'expert'): SignallingEvent => ({
  name: 'call',
  callee: { email: kim.id, name: 'Kim', role },
});
const push = (accepted: boolean): SignallingEvent => ({
  name: 'pushAnswered',
  trigger: { ...kim, accepted, ready: true },
});
const inCall = { callID: 'c1' };
const waking = heard('PUSHCALLSTART', { to: kim });
const forwarded = heard('REDIRECTCALL', { origin: kim, forward: lee, payload: { name: 'Press' } });

function inWords(effect: Effect): string {
  if ('emit' in effect) return `${effect.emit.name}>${effect.emit.record.to.name}`;
  if ('broadcast' in effect) return `(${effect.broadcast.name})`;
  if ('toast' in effect) return `"${effect.toast.split('.').at(-1)}"`;
  return 'role' in effect ? effect.role : 'hangUp';
}

function play(story: Happening[]) {
  let around: Surroundings = {
    me,
    userRole: 'expert',
    callID: '',
    isAlone: false,
    role: 'sender',
    isConnected: true,
    now: 0,
  };
  let state: Signalling = { ringing: IDLE };
  let deadline = Infinity;
  const effects: Effect[] = [];

  function happen(event: SignallingEvent) {
    const step = signal(state, event, around);
    if (step.ringing !== state.ringing) deadline = around.now + (TIME_LIMITS[step.ringing.phase] ?? Infinity);
    state = step;
    effects.push(...step.effects);
    for (const effect of step.effects) if ('role' in effect) around.role = effect.role;
  }

  for (const happening of story) {
    if (typeof happening === 'number') {
      const end = around.now + happening;
      while (deadline <= end) {
        around.now = deadline;
        happen({ name: 'timeUp' });
      }
      around.now = end;
    } else if ('name' in happening) happen(happening);
    else around = { ...around, ...happening };
  }
  const records = effects.flatMap((effect) => ('emit' in effect ? effect.emit.record : []));
  return { records, told: [...effects.map(inWords), `=${state.ringing.phase}`].join(' ') };
}

// NAME>whom is emitted, (NAME) is broadcast, "text" is a toast, a bare word is a role, and =phase is what is left.
// oxfmt-ignore
const stories: [string, Happening[], string][] = [
  ['both call each other, and theirs came first', [from(kim, 'CALLINVITE'), call()], '(CALLINVITE) receiver ACCEPTCALL>Kim =accepted'],
  ['an expert calls a technician', [call('technician'), from(kim, 'ACCEPTCALL'), { name: 'established' }, 60_000],
    'receiver CALLINVITE>Kim (ACCEPTCALL) =idle'],
  ['who accepts in the last second has answered', [call('technician'), 14_500, from(kim, 'ACCEPTCALL'), 5000, { name: 'established' }],
    'receiver CALLINVITE>Kim (ACCEPTCALL) =idle'],
  ['a technician calls a technician', [{ userRole: 'technician' }, call('technician')],
    'sender CALLINVITE>Kim =calling'],
  ['a second press rings nobody else', [call(), call()], 'sender CALLINVITE>Kim =calling'],
  ['without a connection nothing rings later', [{ isConnected: false }, call(), 60_000], '"systemNotReachable" =idle'],
  ['nobody answers', [call(), 15_000], 'sender CALLINVITE>Kim (INVITETIMEOUT) INVITETIMEOUT>Kim sender =idle'],
  ['a decline is not told at once', [call(), from(kim, 'DECLINECALL'), 499], 'sender CALLINVITE>Kim sender =refused'],
  ['a decline stays until it is left', [call(), from(kim, 'DECLINECALL'), 60_000],
    'sender CALLINVITE>Kim sender (DECLINECALL) =failed'],
  ['a stranger declines', [call(), from(lee, 'DECLINECALL')], 'sender CALLINVITE>Kim =calling'],
  ['two ring each other, and the one accepts', [call(), from(kim, 'CALLINVITE')],
    'sender CALLINVITE>Kim receiver ACCEPTCALL>Kim (CALLINVITE) =accepted'],
  ['two ring each other, and the other waits for it', [{ me: { id: 'a@example.com', name: 'A' } }, call(), from(kim, 'CALLINVITE'), from(kim, 'ACCEPTCALL')],
    'sender CALLINVITE>Kim (ACCEPTCALL) =calling'],
  ['a forwarded call is withdrawn from who rings', [call(), 10_000, forwarded, 10_000, { name: 'withdraw' }],
    'sender CALLINVITE>Kim CALLCANCEL>Kim sender CALLINVITE>Lee (REDIRECTCALL) sender CALLCANCEL>Lee =idle'],
  ['an accept crosses the hang-up', [call(), { name: 'withdraw' }, from(kim, 'ACCEPTCALL'), { name: 'established' }],
    'sender CALLINVITE>Kim sender CALLCANCEL>Kim hangUp =idle'],
  ['the server permits no invitation', [call(), { name: 'notPermitted' }, 60_000],
    'sender CALLINVITE>Kim sender "couldNotConnect" =idle'],
  ['a caller without a name rings', [{ name: 'CALLINVITE', record: { from: { id: kim.id } } } as never],
    '(CALLINVITE) =ringing'],
  ['the line breaks', [call(), { name: 'lineLost' }, 60_000], 'sender CALLINVITE>Kim sender "systemNotReachable" =idle'],
  ['the phone of the caller falls asleep', [call(), { name: 'cutOff' }], 'sender CALLINVITE>Kim sender =idle'],
  ['it does so after a decline was read', [call(), from(kim, 'DECLINECALL'), 500, { name: 'cutOff' }],
    'sender CALLINVITE>Kim sender (DECLINECALL) =idle'],
  ['the call that an accept made comes over the next line', [call('technician'), { name: 'lineLost' }, { name: 'established' }],
    'receiver CALLINVITE>Kim sender "systemNotReachable" receiver =idle'],
  ['it comes after the time to answer, too', [call('technician'), 15_000, { name: 'lineLost' }, { name: 'established' }],
    'receiver CALLINVITE>Kim (INVITETIMEOUT) INVITETIMEOUT>Kim sender receiver =idle'],
  ['another call is entered after the line broke', [call('technician'), { name: 'lineLost' }, { name: 'interrupted' }, { name: 'established' }],
    'receiver CALLINVITE>Kim sender "systemNotReachable" =idle'],

  ['a phone wakes up', [call('technician'), waking, 20_000, from(lee, 'PUSHCALLACCEPTED'), from(kim, 'PUSHCALLACCEPTED'), 1000],
    'receiver CALLINVITE>Kim sender CALLINVITE>Kim =calling'],
  ['a phone declines', [call(), waking, from(kim, 'PUSHCALLDECLINED')], 'sender CALLINVITE>Kim sender (DECLINECALL) =failed'],
  ['a phone sleeps on', [call(), waking, 30_000], 'sender CALLINVITE>Kim sender CALLCANCEL>Kim (INVITETIMEOUT) =idle'],

  ['a third joins', [inCall, call(), { name: 'userJoined', id: kim.id }, 60_000], 'MULTIPOINTCALLINVITE>Kim =idle'],
  ['somebody else joins meanwhile', [inCall, call(), { name: 'userJoined', id: lee.id }], 'MULTIPOINTCALLINVITE>Kim =calling'],
  ['a third is absent, and the call keeps its role', [inCall, call(), heard('USERABSENCE'), 500, from(lee, 'CALLINVITE')],
    'MULTIPOINTCALLINVITE>Kim (USERABSENCE) BUSY>Lee =failed'],
  ['the phone of a third sleeps on', [inCall, call(), waking, 30_000],
    'MULTIPOINTCALLINVITE>Kim MULTIPOINTCALLCANCEL>Kim (INVITETIMEOUT) =idle'],
  ['the call ends while a third rings', [inCall, call(), { name: 'interrupted' }],
    'MULTIPOINTCALLINVITE>Kim MULTIPOINTCALLCANCEL>Kim =idle'],
  ['somebody is rung into the call that they are in', [inCall, heard('MULTIPOINTCALLINVITE', { from: kim, body: inCall })], 'BUSY>Kim =idle'],
  ['who was busy comes by another way', [inCall, call(), from(kim, 'BUSY'), 500, { name: 'userJoined', id: kim.id }],
    'MULTIPOINTCALLINVITE>Kim (BUSY) =idle'],
  ['somebody enters another call while it rings', [from(kim, 'CALLINVITE'), inCall, { name: 'interrupted' }], '(CALLINVITE) =idle'],
  ['who is alone in a call is rung', [{ ...inCall, isAlone: true }, from(kim, 'CALLINVITE')], '(CALLINVITE) =ringing'],
  ['a cancel reaches somebody in a call', [inCall, from(kim, 'CALLCANCEL')], '=idle'],

  ['a technician accepts', [{ userRole: 'technician' }, from(kim, 'CALLINVITE'), { name: 'accept' }, { name: 'established' }, 60_000],
    '(CALLINVITE) sender ACCEPTCALL>Kim =idle'],
  ['a technician is rung into a call', [{ userRole: 'technician' }, from(kim, 'MULTIPOINTCALLINVITE'), { name: 'accept' }],
    'receiver ACCEPTMULTIPOINTCALL>Kim =accepted'],
  ['no call follows the accept', [from(kim, 'CALLINVITE'), { name: 'accept' }, 30_000],
    '(CALLINVITE) receiver ACCEPTCALL>Kim sender "couldNotConnect" =idle'],
  ['the person declines', [from(kim, 'MULTIPOINTCALLINVITE'), { name: 'decline' }],
    'DECLINEMULTIPOINTCALL>Kim sender "callDeclined" =idle'],
  ['others leave the ringing alone', [from(kim, 'CALLINVITE'), from(lee, 'CALLINVITE'), from(lee, 'CALLCANCEL'), { name: 'userDisconnected', id: lee.id }],
    '(CALLINVITE) BUSY>Lee =ringing'],
  ['the caller goes offline', [from(kim, 'CALLINVITE'), { name: 'userDisconnected', id: kim.id }],
    '(CALLINVITE) "notAvailableAnymore" =idle'],
  ['it rings on over a lost line', [from(kim, 'CALLINVITE'), { name: 'lineLost' }, 14_000, { name: 'accept' }],
    '(CALLINVITE) receiver ACCEPTCALL>Kim =accepted'],
  ['the next caller gets the full time', [from(kim, 'CALLINVITE'), 10_000, from(kim, 'CALLCANCEL'), from(lee, 'CALLINVITE'), 14_999],
    '(CALLINVITE) sender (CALLCANCEL) "userCancelledTheCall" (CALLINVITE) =ringing'],
  ['who rings already rings again, and gets the full time', [from(kim, 'CALLINVITE'), 10_000, from(kim, 'CALLINVITE'), 14_999],
    '(CALLINVITE) =ringing'],
  ['who rang from a lost line rings again from a call', [from(kim, 'CALLINVITE'), from(kim, 'MULTIPOINTCALLINVITE'), { name: 'accept' }],
    '(CALLINVITE) receiver ACCEPTMULTIPOINTCALL>Kim =accepted'],
  ['an accepted invitation comes twice', [from(kim, 'CALLINVITE'), { name: 'accept' }, from(kim, 'CALLINVITE')],
    '(CALLINVITE) receiver ACCEPTCALL>Kim =accepted'],
  ['an accept was lost, and its caller rings again', [sentAt(1), { name: 'accept' }, sentAt(2)],
    '(CALLINVITE) receiver ACCEPTCALL>Kim receiver ACCEPTCALL>Kim =accepted'],
  ['an invitation names nobody', [heard('CALLINVITE', { from: { id: 7 } })], '=idle'],

  ['an accepted push lets its caller in', [push(true), from(kim, 'CALLINVITE')],
    'PUSHCALLACCEPT>Kim receiver ACCEPTCALL>Kim (CALLINVITE) =accepted'],
  ['an accepted push lets nobody else in', [push(true), from(lee, 'CALLINVITE')], 'PUSHCALLACCEPT>Kim (CALLINVITE) =ringing'],
  ['an accepted push wins over another who rings', [from(lee, 'CALLINVITE'), push(true), from(kim, 'CALLINVITE')],
    '(CALLINVITE) PUSHCALLACCEPT>Kim receiver ACCEPTCALL>Kim BUSY>Lee (CALLINVITE) =accepted'],
  ['an accepted push first ends the call in which somebody is alone',
    [{ ...inCall, isAlone: true }, push(true), from(kim, 'CALLINVITE'), { callID: '', isAlone: false }, { name: 'accept' }],
    'PUSHCALLACCEPT>Kim hangUp (CALLINVITE) receiver ACCEPTCALL>Kim =accepted'],
  ['an accepted push holds for 30 s', [push(true), 30_000, from(kim, 'CALLINVITE')], 'PUSHCALLACCEPT>Kim (CALLINVITE) =ringing'],
  ['a push is accepted too late', [push(true), from(kim, 'CALLCANCEL'), from(kim, 'CALLINVITE')],
    'PUSHCALLACCEPT>Kim "userCancelledTheCall" (CALLINVITE) =ringing'],
  ['a decline that was lost with the line is told again, and the next call rings',
    [sentAt(1), { name: 'decline' }, { name: 'lineLost' }, sentAt(1), sentAt(2)],
    '(CALLINVITE) DECLINECALL>Kim sender "callDeclined" DECLINECALL>Kim (CALLINVITE) =ringing'],
  ['so is an accept, but the next call rings',
    [sentAt(1), { name: 'accept' }, { name: 'lineLost' }, sentAt(1), { name: 'lineLost' }, sentAt(2)],
    '(CALLINVITE) receiver ACCEPTCALL>Kim sender "systemNotReachable" receiver ACCEPTCALL>Kim (CALLINVITE) sender "systemNotReachable" (CALLINVITE) =ringing'],
  ['a server that gives no date loses no call', [from(kim, 'CALLINVITE'), { name: 'decline' }, from(kim, 'CALLINVITE')],
    '(CALLINVITE) DECLINECALL>Kim sender "callDeclined" (CALLINVITE) =ringing'],
  ['a declined push is not rung by the same call, but by the next', [push(false), from(kim, 'CALLINVITE'), from(kim, 'CALLINVITE')],
    'PUSHCALLDECLINE>Kim DECLINECALL>Kim (CALLINVITE) =ringing'],
  ['a declined push lets nobody in later', [push(false), 1000, from(kim, 'CALLINVITE')], 'PUSHCALLDECLINE>Kim (CALLINVITE) =ringing'],
  ['it rings already when the push message is accepted', [from(kim, 'CALLINVITE'), push(true), { name: 'established' }, from(kim, 'CALLINVITE')],
    '(CALLINVITE) receiver ACCEPTCALL>Kim (CALLINVITE) =ringing'],
  ['it rings already when the push message is declined', [from(kim, 'CALLINVITE'), push(false)],
    '(CALLINVITE) DECLINECALL>Kim sender "callDeclined" =idle'],
];

test.each(stories)('%s', (_, story, told) => {
  expect(play(story).told).toBe(told);
});

const date = new Date(0).toISOString();

test.each<[string, Happening[], object]>([
  [
    'a forwarded invitation into a call',
    [inCall, call(), forwarded],
    { from: me, origin: kim, to: lee, date, method: 'INVITE', payload: { name: 'Press' }, body: inCall },
  ],
  [
    'an accept',
    [{ userRole: 'customer' }, from(kim, 'CALLINVITE'), { name: 'accept' }],
    { from: { ...me, role: 'sender' }, to: { ...kim, role: 'receiver' }, date, method: 'OK' },
  ],
  [
    'an accept into a call',
    [heard('MULTIPOINTCALLINVITE', { from: kim, body: inCall }), { name: 'accept' }],
    { from: { ...me, role: 'receiver' }, to: kim, date, method: 'OK', body: inCall },
  ],
  ['the answer to a push', [push(true)], { acceptFrom: kim.id, from: me, to: kim }],
])('%s has the form that the server knows', (_, story, record) => {
  expect(play(story).records.at(-1)).toEqual(record);
});
