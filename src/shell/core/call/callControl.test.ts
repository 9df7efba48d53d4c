// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';

import { SERVICE_SESSION_ERRORS, type CallJoined } from '../../../protocol/calls.ts';
import { UNREGISTERED_NAME } from '../../../protocol/connection.ts';
import { events } from '../../../shared/events.ts';
import { createLine } from '../../../shared/line.ts';
import { state } from '../../../shared/state.ts';
import type { AppState } from '../appEvents.ts';
import type { BroadcastMessages } from '../broadcasts.ts';
import type { Storage } from '../storage/storage.ts';
import { createCallControl, type CallControl } from './callControl.ts';
import { createSessionControl } from './sessionControl.ts';

const joined: CallJoined = {
  callID: 'c1',
  defaultInvitationID: 'i1',
  fsRoomNumber: 7,
  participants: [],
  fsConfig: { username: 'a', password: 'p', hostname: '127.0.0.1:8080' },
};
const guest = { callID: 'c1', id: 'guest@example.com', name: 'Guest' };

function setUp() {
  const server = events<any>();
  const application = events<any>();
  const broadcasts = events<BroadcastMessages>();
  const heard: string[] = [];
  for (const name of ['callEnded', 'callEstablished', ...SERVICE_SESSION_ERRORS] as const) {
    broadcasts.on(`callControl:${name}`, () => heard.push(name));
  }
  let user: { email?: string; name?: string } = {};
  const page = state({ name: 'JOIN', params: {} });
  const emit = vi.fn();
  const loader = { show: vi.fn(), hide: vi.fn() };
  const withdraw = vi.fn();
  const toast = { show: vi.fn(() => withdraw) };
  const dialogs = { cancelAll() {}, show: vi.fn(() => new Promise<never>(() => {})) };
  const go = vi.fn((name: string) => {
    page.set({ name, params: {} });
    return Promise.resolve(true);
  });
  const storage = {
    data: { credentials: { hostname: 'http://127.0.0.1:8080' } },
    features: { state: { default: { all: 'DASHBOARD' } } },
    fsConfig: {},
  } as Storage;

  const sessionControl = createSessionControl({ send() {} });
  const socket = { on: server.on, emit, connected: true };
  const callControl = createCallControl({
    socket,
    page: { callTrigger: null },
    auth: {
      isLoggedIn: () => false,
      getCurrentUser: () => user,
      setCurrentUser: (next) => {
        user = next;
      },
      getServiceId: () => '123456789',
    },
    storage,
    app: { config: {}, state: {} as AppState, trigger: application.send },
    line: createLine({
      registered: (act) => application.on('register', act),
      disconnected: () => {},
      frame: window,
    }),
    sessionControl,
    captureScreen: vi.fn(),
    platform: { iOSApp: false, getPlatform: () => 'web', iOSVersion: -1 },
    router: { go, current: page },
    texts: { t: (key) => key },
    loader,
    dialogs,
    toast,
    broadcasts,
    logger: { custom: () => () => {}, warn() {} },
    sound: { play() {} },
  });
  return {
    callControl,
    emit,
    answer: (name: string, payload: unknown = {}) => server.send(`callControl:${name}`, payload),
    register() {
      socket.connected = true;
      application.send('register');
    },
    loseLine() {
      socket.connected = false;
      server.send('disconnect', 'transport close');
    },
    join() {
      user = { email: guest.id, name: guest.name };
      callControl.setRole('receiver');
      callControl.joinCall(guest);
    },
    userNow: () => user,
    dialogs,
    sent: (name: string) =>
      emit.mock.calls.filter(([event]) => event === `callControl:${name}`).map(([, payload]) => payload),
    heard,
    loader,
    toast,
    withdraw,
    go,
    sessionControl,
    storage,
  };
}

beforeEach(() => {
  sessionStorage.clear();
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

test.each([
  ['outlives a move to its page that another overtakes', 1, 'c1', []],
  ['ends when its page never opens', 2, '', ['callEnded']],
])('a joined call %s', async (_, lostMoves, callID, ends) => {
  const { callControl, answer, join, go, heard } = setUp();
  for (let move = 0; move < lostMoves; move++) go.mockResolvedValueOnce(false);
  join();
  answer('callJoined', joined);
  await vi.advanceTimersByTimeAsync(0);
  expect([callControl.getCallID(), heard.filter((name) => name === 'callEnded')]).toEqual([callID, ends]);
});

test('a joined call opens its page with the media settings stored', () => {
  const { callControl, answer, join, sent, go, storage } = setUp();
  join();
  expect(callControl.getCallID()).toBe('c1');
  expect(sent('joinCall')).toEqual([{ id: guest.id, callID: 'c1', name: guest.name, role: 'receiver' }]);

  answer('callJoined', joined);
  expect(go).toHaveBeenCalledWith('conference', {}, { replace: true, interrupts: true });
  expect(storage.fsConfig.sipURL).toBe('ws://127.0.0.1:8080/sip');
});

test('fresh media settings during the call say who is there, and leave its page alone', () => {
  const { callControl, answer, join, go, storage } = setUp();
  join();
  answer('callJoined', joined);
  const participants = [{ id: 'expert@example.com', name: 'Erik' }];
  answer('callJoined', { ...joined, participants, fsConfig: { ...joined.fsConfig, password: 'new' } });
  expect(storage.fsConfig.password).toBe('new');
  expect(callControl.getCallMembers()).toEqual(participants);
  expect(go).toHaveBeenCalledTimes(1);
});

test('a hang-up ends the call at once, says goodbye as the guest and forgets them', () => {
  const { callControl, answer, join, sent, heard, userNow } = setUp();
  join();
  answer('callJoined', joined);
  callControl.hangUp();
  callControl.hangUp();

  expect(callControl.getCallID()).toBe('');
  expect(callControl.getRole()).toBe('sender');
  expect(heard).toEqual(['callEstablished', 'callEnded']);
  const from = { id: guest.id, name: guest.name };
  expect(sent('callMessage')).toEqual([
    { from, callID: 'c1', method: 'BYE', module: 'conference', body: {} },
  ]);
  expect(userNow()).toEqual({});
});

test('a goodbye is said on each new line, also by the next page, until the server has answered', () => {
  const { answer, callControl, join, register, sent } = setUp();
  join();
  answer('callJoined', joined);
  callControl.hangUp();
  register();
  expect(sent('callMessage')).toHaveLength(2);

  const next = setUp();
  next.register();
  const goodbye = { callID: 'c1', from: { id: guest.id, name: guest.name } };
  expect(next.sent('callMessage')).toMatchObject([goodbye]);
  expect(next.emit).toHaveBeenCalledWith(
    'conference:action-request',
    expect.objectContaining({ ...goodbye, action: expect.objectContaining({ name: 'hang_up' }) }),
  );
  next.answer('callInformation', { resultStatus: 'active' });
  next.register();
  expect(next.sent('callMessage')).toHaveLength(1);
});

test('a goodbye that waited for the line is said again once the server knows the line', () => {
  const { answer, callControl, join, loseLine, register, sent } = setUp();
  join();
  answer('callJoined', joined);
  loseLine();
  callControl.hangUp();
  expect(sent('callInformation')).toEqual([]);
  register();
  expect(sent('callMessage')).toHaveLength(2);
  expect(sent('callInformation')).toMatchObject([{ callID: 'c1' }]);
});

test.each([
  ['another call, which goes on', 'c2', ['c1']],
  ['the same call again', 'c1', []],
])('after a goodbye that was lost, the person enters %s', (_, callID, goodbyes) => {
  const { answer, callControl, join, register, sent } = setUp();
  join();
  answer('callJoined', joined);
  callControl.hangUp();
  callControl.joinCall({ ...guest, callID });
  answer('callJoined', { ...joined, callID });
  register();
  const repeated = sent('callMessage').slice(1);
  expect(repeated.map((goodbye) => goodbye.callID)).toEqual(goodbyes);
  // The server answers for the call that was left. Not every server names it.
  if (goodbyes.length > 0) answer('callInformation', { resultStatus: 'ended' });
  expect(callControl.getCallID()).toBe(callID);
});

test('a confirmation that comes after the hang-up brings nobody back', () => {
  const { callControl, answer, join, go } = setUp();
  join();
  callControl.hangUp();
  answer('callJoined', joined);
  expect(callControl.getCallID()).toBe('');
  expect(go).not.toHaveBeenCalled();

  join();
  answer('callJoined', joined);
  expect(go).toHaveBeenCalledWith('conference', {}, { replace: true, interrupts: true });
});

test.each([
  ['the server ended it', 'terminateCall', { callID: 'c1' }],
  ['the server lost it', 'notFoundAnymore', {}],
  ['the server was started anew', 'callInformation', { callID: 'c1', resultStatus: 'ended' }],
])('a call ends with a word when %s', (_, event, payload) => {
  const { callControl, answer, join, register, sent, toast, go } = setUp();
  join();
  answer('callJoined', joined);
  register();
  expect(sent('callInformation')).toEqual([{ callID: 'c1' }]);

  answer(event, payload);
  expect(callControl.getCallID()).toBe('');
  expect(toast.show).toHaveBeenCalledTimes(1);
  expect(go).toHaveBeenLastCalledWith('DASHBOARD', {}, { resumes: true });
});

test.each([
  ['TooManyCallsOpen', 1],
  ['noConnectionToMediaserver', 0],
  ['unexpectedError', 0],
])('%s ends the joining at once, but no call that runs', (error, alerts) => {
  const { callControl, answer, dialogs, join, toast } = setUp();
  join();
  answer(error);
  expect([callControl.getCallID(), toast.show.mock.calls.length]).toEqual(['', 1]);
  expect(dialogs.show).toHaveBeenCalledTimes(alerts);

  join();
  answer('callJoined', joined);
  answer(error);
  expect(callControl.getCallID()).toBe('c1');
});

test.each([
  [
    'rings somebody',
    (control: CallControl) => control.openDialogAndCallUser({ id: 'b@example.com', name: 'B' }),
  ],
  ['enters the next call', (control: CallControl) => control.joinCall({ ...guest, callID: 'c2' })],
])('the word about an ended call goes when this client %s', (_, begin) => {
  const { callControl, join, answer, toast, withdraw } = setUp();
  join();
  answer('callJoined', joined);
  answer('terminateCall', { callID: 'c1' });
  expect([toast.show.mock.calls.length, withdraw.mock.calls.length]).toEqual([1, 0]);
  begin(callControl);
  answer('callJoined', { ...joined, callID: 'c2' });
  expect(withdraw).toHaveBeenCalled();
});

test('who is rung anew after a lost line no longer reads that the server is gone', () => {
  const { callControl, answer, loseLine, toast, withdraw } = setUp();
  const ring = () => answer('CALLINVITE', { from: { id: 'expert@example.com', name: 'Erik' }, date: '1' });
  ring();
  callControl.acceptCall();
  loseLine();
  expect([toast.show.mock.calls.length, withdraw.mock.calls.length]).toEqual([1, 0]);
  ring();
  expect(withdraw).toHaveBeenCalled();
});

test.each<[string, ('acceptCall' | 'sendCallInviteCancel' | 'declineCall')[], string[]]>([
  ['accepted', ['acceptCall'], ['ACCEPTCALL']],
  ['accepted and given up', ['acceptCall', 'sendCallInviteCancel'], []],
  ['declined', ['declineCall'], []],
  ['missed', [], []],
])('the answer to a call that is %s without a line waits only if it still holds', (_, presses, told) => {
  const { callControl, answer, emit, loseLine, register } = setUp();
  answer('CALLINVITE', { from: { id: 'expert@example.com', name: 'Erik' }, date: '1' });
  loseLine();
  for (const press of presses) callControl[press]();
  vi.advanceTimersByTime(15_000);
  expect(emit).not.toHaveBeenCalled();
  register();
  register();
  expect(emit.mock.calls.map(([event]) => event)).toEqual(told.map((name) => `callControl:${name}`));
});

test.each([
  ['goes on', 'active', 'idle', 1],
  ['ended while the line was away', 'ended', 'ringing', 0],
])('who is rung in a call that %s is busy only if it runs', async (_, resultStatus, phase, refusals) => {
  const { callControl, answer, join, loseLine, register, sent } = setUp();
  join();
  answer('callJoined', joined);
  loseLine();
  register();
  answer('CALLINVITE', { from: { id: 'expert@example.com', name: 'Erik' }, date: '1' });
  answer('callInformation', { callID: 'c1', resultStatus });
  await vi.advanceTimersByTimeAsync(0);
  expect([callControl.ringing.get().phase, sent('BUSY').length]).toEqual([phase, refusals]);
});

test('whoever is alone in a call is rung until somebody comes back into it, and leaves it only by accepting', async () => {
  const { callControl, answer, join, emit, sessionControl, go } = setUp();
  join();
  answer('callJoined', joined);
  const follow = (isAlone: boolean) =>
    sessionControl.follow({ ...sessionControl.live.get(), isJoined: true, isAlone });
  const ring = async (date: string) => {
    follow(true);
    answer('CALLINVITE', { from: { id: 'expert@example.com', name: 'Erik' }, date });
    answer('callInformation', { callID: 'c1', resultStatus: 'active' });
    await vi.advanceTimersByTimeAsync(0);
    expect([callControl.ringing.get().phase, callControl.getCallID()]).toEqual(['ringing', 'c1']);
  };
  await ring('1');
  follow(false);
  expect(callControl.ringing.get().phase).toBe('idle');

  await ring('2');
  emit.mockClear();
  callControl.acceptCall();
  await vi.advanceTimersByTimeAsync(0);
  expect(emit.mock.calls.map(([event]) => event)).toEqual([
    'callControl:callMessage',
    'callControl:callInformation',
    'callControl:ACCEPTCALL',
  ]);
  expect(go.mock.lastCall?.[0]).toBe('DASHBOARD');
});

test('nothing overtakes an invitation that waits for news of the call: neither its withdrawal nor a second caller', async () => {
  const { callControl, answer, join, loseLine, register, sent } = setUp();
  join();
  answer('callJoined', joined);
  loseLine();
  register();
  const [erik, cora] = [{ id: 'expert@example.com' }, { id: 'company@example.com' }];
  for (const from of [erik, cora]) answer('CALLINVITE', { from, date: '1' });
  answer('CALLCANCEL', { from: erik });
  answer('callInformation', { callID: 'c1', resultStatus: 'ended' });
  await vi.advanceTimersByTimeAsync(0);
  expect(callControl.ringing.get().phase).toBe('idle');
  expect(sent('BUSY')).toMatchObject([{ to: cora }]);
});

test.each([null, '', ' '])('a member whom the server names %j is one without a name', (name) => {
  const { callControl, answer, join } = setUp();
  join();
  answer('callJoined', { ...joined, participants: [{ id: '123', name }, { name: 'Nobody' }, null] });
  expect(callControl.getCallMembers()).toEqual([{ id: '123', name: UNREGISTERED_NAME }]);
});

test.each([
  ['the end of another call', 'terminateCall', { callID: 'other' }],
  ['news that the call runs', 'callInformation', { callID: 'c1', resultStatus: 'active' }],
  ['news that the call is about to run', 'callInformation', { callID: 'c1', resultStatus: 'waiting' }],
])('%s changes nothing', (_, event, payload) => {
  const { callControl, answer, join } = setUp();
  join();
  answer(event, payload);
  expect(callControl.getCallID()).toBe('c1');
});

test('late answers about the former call, which not every server names, leave the next one alone', () => {
  const { answer, callControl, join } = setUp();
  join();
  answer('callJoined', joined);
  callControl.askWhetherCallRuns();
  callControl.hangUp();
  callControl.joinCall({ ...guest, callID: 'c2' });
  answer('callJoined', { ...joined, callID: 'c2' });
  callControl.askWhetherCallRuns();
  answer('callInformation', { resultStatus: 'ended' });
  answer('callInformation', { resultStatus: 'ended' });
  expect(callControl.getCallID()).toBe('c2');
  answer('callInformation', { resultStatus: 'ended' });
  expect(callControl.getCallID()).toBe('');
});

test('a join whose answer was lost with the line is asked for again', () => {
  const { answer, join, register, sent } = setUp();
  join();
  register();
  expect(sent('joinCall')).toHaveLength(2);
  answer('callJoined', joined);
  register();
  expect(sent('joinCall')).toHaveLength(2);
});

test('a join that nobody answers ends in words after 30 s', () => {
  const { callControl, join, toast, go } = setUp();
  join();
  vi.advanceTimersByTime(29_999);
  expect(callControl.getCallID()).toBe('c1');
  vi.advanceTimersByTime(1);
  expect(callControl.getCallID()).toBe('');
  expect(toast.show).toHaveBeenCalledTimes(1);
  expect(go).toHaveBeenCalledWith('DASHBOARD', {}, { resumes: true });
});

test('who turns away before the server has let them in is not taken into the call', async () => {
  const { callControl, answer, join, go, register, sent } = setUp();
  join();
  await go('DASHBOARD');
  go.mockClear();
  register();
  answer('callJoined', joined);
  expect([callControl.getCallID(), go.mock.calls, sent('joinCall').length]).toEqual(['', [], 1]);
  expect(sent('callMessage')).toContainEqual(expect.objectContaining({ callID: 'c1', method: 'BYE' }));
});

test('a service session opens the join page of its call', () => {
  const { callControl, answer, sent, loader, go } = setUp();
  callControl.establishServiceSession('123456789', '');
  expect(loader.show).not.toHaveBeenCalled();

  callControl.establishServiceSession('123456789', '12345');
  const from = { id: '123456789', name: 'Unregistered User' };
  expect(sent('establishServiceSession')).toEqual([
    { serviceId: '123456789', password: '12345', from, callerRole: 'receiver' },
  ]);
  answer('serviceSessionRequested', { callID: 'c1', defaultInvitationID: 'i1' });
  expect(loader.hide).toHaveBeenCalled();
  expect(go).toHaveBeenCalledWith(
    'JOIN',
    expect.objectContaining({ joinID: 'c1/i1', role: 'receiver', autoJoin: true }),
  );
});

test('who has gone back from a service session is not brought into it by the next line, but into another', async () => {
  const { answer, callControl, go, join } = setUp();
  const hear = async (callID: string, isRepeated = true) => {
    go.mockClear();
    answer('serviceSessionRequested', { callID, defaultInvitationID: 'i1', isRepeated });
    await Promise.resolve();
    return go.mock.calls.length;
  };
  await go('GET_SERVICE');
  // The join page doesn't open, so nobody has left it.
  go.mockResolvedValueOnce(false);
  expect([await hear('c1'), await hear('c1')]).toEqual([1, 1]);
  await go('GET_SERVICE');
  expect([await hear('c1'), await hear('c2')]).toEqual([0, 1]);
  await go('GET_SERVICE');
  // Not repeated: somebody asks them anew.
  expect([await hear('c2'), await hear('c2', false)]).toEqual([0, 1]);
  // A person who was still waiting when the line died wants to come in.
  join();
  vi.advanceTimersByTime(30_000);
  expect(await hear('c2')).toBe(1);
  // A person who has been in the call may come in, too, when they are called once more.
  await hear('c1');
  join();
  answer('callJoined', joined);
  callControl.hangUp();
  expect(await hear('c1')).toBe(1);
});

test('what a customer answers whose number was entered does not end the call to a colleague', () => {
  const { callControl, answer, heard } = setUp();
  callControl.openDialogAndCallUser({ email: 'tara@example.com', role: 'technician' });
  answer('ActionNotPermitted', { answer: 'declined' });
  expect([callControl.ringing.get().phase, callControl.getRole(), heard]).toEqual([
    'calling',
    'receiver',
    [],
  ]);
});

test.each([...SERVICE_SESSION_ERRORS, 'silence' as const])('a service session ends with %s', (outcome) => {
  const { callControl, answer, heard, loader } = setUp();
  callControl.establishServiceSession('123456789', '12345');
  if (outcome === 'silence') vi.advanceTimersByTime(30_000);
  else answer(outcome);
  vi.advanceTimersByTime(60_000);

  expect(loader.hide).toHaveBeenCalled();
  expect(callControl.getRole()).toBe('sender');
  expect(heard).toEqual([outcome === 'silence' ? 'unexpectedError' : outcome]);
});

test.each([
  ['CONTACTS', 'a session', 1],
  ['PROVIDE_SERVICE', 'a session', 0],
  ['GET_SERVICE', 'a session', 0],
  ['GET_SERVICE', 'a colleague', 1],
])(
  'a server that takes no further call is told of once; on the page %s, asked for %s, the shell does it %i times',
  (page, wanted, times) => {
    const { callControl, answer, dialogs, go } = setUp();
    void go(page);
    if (wanted === 'a colleague')
      callControl.openDialogAndCallUser({ email: 'lea@example.com', name: 'Lea' });
    answer('TooManyCallsOpen');
    expect(dialogs.show).toHaveBeenCalledTimes(times);
  },
);
