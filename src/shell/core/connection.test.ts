// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { events } from '../../shared/events.ts';
import { pause } from '../../shared/pause.ts';
import { RequestError } from '../../shared/requests/RequestError.ts';
import { state } from '../../shared/state.ts';
import { testShell } from '../testing.tsx';
import type { App } from './app.ts';
import type { BroadcastMessages } from './broadcasts.ts';
import { IDLE, type Ringing } from './call/signalling.ts';
import { createConnection, IN_CALL } from './connection.ts';
import { fakeHttp, fakeSocket } from './fakes.ts';
import type { Router } from './router/router.ts';
import type { PageRecords } from './start/pageRecords.ts';
import { createStorage } from './storage/storage.ts';

const ASK = 'GET /api/connection?version=4.4.0';
const answer = {
  serviceId: '123456789',
  password: 'abcde',
  serviceToken: 'installation',
  versions: { client: { version: '4.4.0', release: 'theirs' }, server: { version: '9' } },
};

function setUp(ownAnswer: unknown = answer) {
  const storage = createStorage({ notifications: { pushToken: '', pushType: '' } });
  const { http, requests, answers } = fakeHttp(storage, { [ASK]: ownAnswer });
  const { socket, sent, receive } = fakeSocket();
  const broadcasts = events<BroadcastMessages>();
  const told: string[] = [];
  const go = vi.fn(async () => true);
  const shown = { name: 'DASHBOARD', params: {} };
  let follow = () => {};
  const user: { email?: string } = {};
  const before = vi.fn<Router['before']>();
  const call = { id: '' };
  const ringing = state<Ringing>(IDLE);
  const appState = { asleep: false } as App['state'];
  const hostEvents = new Map<string, () => void>();
  const signIn = { checked: Promise.resolve(), ended: Promise.resolve() };
  const reload = vi.fn();
  const page: Pick<PageRecords, 'callTrigger'> = { callTrigger: null };
  const connection = createConnection({
    socket,
    http,
    storage,
    broadcasts,
    auth: {
      getCurrentUser: () => user,
      isLoggedIn: () => user.email !== undefined,
      isAdmin: () => false,
      isLoggedInAsync: () => signIn.checked.then(() => user.email !== undefined),
      logout: async () => {},
      whenSignedOut: () => signIn.ended,
    },
    app: {
      onEvent(name, listener) {
        hostEvents.set(name, listener as () => void);
        return () => {};
      },
      trigger: (name, _payload?) => void told.push(name),
      reload,
      state: appState,
    },
    router: {
      before,
      go,
      current: {
        get: () => shown,
        watch(listener) {
          follow = listener;
          return () => {};
        },
      },
    },
    callControl: { getCallID: () => call.id, ringing },
    logger: { custom: () => () => {} },
    toast: { show: () => () => {} },
    page,
  });
  return {
    connection,
    page,
    call,
    ringing,
    appState,
    hostEvents,
    /** The page changes. */
    move(name: string) {
      shown.name = name;
      follow();
    },
    /** Where a move to this page leads. */
    moveTo: (name: string) => before.mock.calls[0]![0]({ name, params: {} }),
    async mayOpen(name: string) {
      const answers = await Promise.all(before.mock.calls.map(([guard]) => guard({ name, params: {} })));
      return answers.every((answer) => answer === true);
    },
    storage,
    requests,
    answers,
    socket,
    sent,
    receive,
    broadcasts,
    told,
    go,
    shown,
    user,
    signIn,
    reload,
  };
}

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers();
});
afterEach(() => vi.useRealTimers());

const settle = () => vi.advanceTimersByTimeAsync(0);

test('a fresh start has its number and is registered without waiting', async () => {
  const { connection, storage, sent, receive, told } = setUp();
  await settle();
  expect(connection.serviceInformation).toMatchObject({ serviceId: '123456789', servicePassword: 'abcde' });
  expect(storage.versions.client).toEqual({ version: '4.4.0', release: '1690796513167' });

  receive('connect');
  await settle();
  expect(sent).toEqual([['connection:registerConnection', { serviceId: '123456789', emailId: undefined }]]);
  receive('connection:registered', { serviceId: '987654321' });
  receive('connection:registered', { serviceId: '123456789' });
  expect(told).toEqual(['connect', 'register']);
});

test.each<[string, () => Promise<LockManagerSnapshot>, string[]]>([
  ['rests while another window is in a call', async () => ({ held: [{ name: IN_CALL }] }), []],
  ['starts where the browser tells of no other', () => Promise.reject(new Error()), ['registerConnection']],
])('a new page %s', async (_, query, registrations) => {
  const locks = vi.spyOn(navigator, 'locks', 'get').mockReturnValue({ query } as LockManager);
  const { sent, receive, mayOpen } = setUp();
  locks.mockRestore();
  receive('connect');
  await settle();
  expect(sent.map(([event]) => event)).toEqual(registrations.map((name) => `connection:${name}`));
  expect(await mayOpen('DASHBOARD')).toBe(registrations.length > 0);
});

test.each([
  ['a lost line', 'transport close', 'reconnect', 'connection:reRegisterConnection'],
  ['a pause of the app', 'io client disconnect', 'connect', 'connection:registerConnection'],
])('after %s the client is registered again', async (_what, reason, event, registration) => {
  const { sent, receive, told } = setUp();
  await settle();
  receive('connect');
  receive('disconnect', reason);
  receive('connect');
  await settle();
  expect(told).toEqual(['connect', 'disconnect', event]);
  expect(sent.at(-1)?.[0]).toBe(registration);
});

test.each<[string, (client: ReturnType<typeof setUp>) => void, boolean]>([
  ['a line that is back', () => {}, true],
  ['a sign-in', ({ broadcasts }) => broadcasts.send('AUTH:USER_LOGGED_IN'), false],
  [
    'an accepted push call',
    ({ page }) => (page.callTrigger = { id: 'kim', name: 'Kim', accepted: true, ready: true }),
    false,
  ],
])(
  "what takes over from the person's other devices is told from what doesn't: %s",
  async (_, act, isReturning) => {
    const client = setUp();
    const { receive, sent } = client;
    await settle();
    receive('connect');
    await settle();
    receive('connection:registered', { serviceId: '123456789' });
    // A phone app hangs up its line whenever it goes to the background.
    receive('disconnect', 'io client disconnect');
    act(client);
    receive('connect');
    await settle();
    const isMarked = ([, registration]: unknown[]) => 'isReturning' in Object(registration);
    expect([isMarked(sent[0]!), isMarked(sent.at(-1)!)]).toEqual([false, isReturning]);
  },
);

test('a connection that the server ended is opened again, unless another device took over', async () => {
  const { socket, sent, receive, shown } = setUp();
  await settle();
  receive('connect');
  await settle();
  receive('disconnect', 'io server disconnect');
  await vi.advanceTimersByTimeAsync(1000);
  expect(socket.connected).toBe(true);
  expect(sent).toHaveLength(2);

  shown.name = 'OTHER_INSTANCE_LOGGED_IN';
  receive('disconnect', 'io server disconnect');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(socket.connected).toBe(false);
  receive('connect');
  await settle();
  expect(sent).toHaveLength(2);
});

test('whoever leaves the page of a client that rests can be called there again', async () => {
  const { move, receive, sent, user } = setUp();
  user.email = 'expert@example.com';
  await settle();
  receive('connect');
  await settle();
  receive('connection:registered', answer);
  move('OTHER_INSTANCE_LOGGED_IN');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent).toHaveLength(1);
  move('CHAT');
  await settle();
  // It takes over from the other device.
  const { serviceId } = answer;
  expect(sent.slice(1)).toEqual([
    ['connection:reRegisterConnection', { serviceId, emailId: 'expert@example.com' }],
  ]);
});

test('a call that another device ends has time to finish, and does not throw that one out meanwhile', async () => {
  const { broadcasts, call, go, receive, sent, shown, socket } = setUp();
  await settle();
  receive('connect');
  await settle();
  call.id = 'c1';
  shown.name = 'conference';
  receive('connection:otherInstanceLoggedIn');
  receive('disconnect', 'io server disconnect');
  await vi.advanceTimersByTimeAsync(5000);
  expect([socket.connected, sent.length, go.mock.calls]).toEqual([false, 1, []]);

  // The next one on this page begins as usual.
  broadcasts.send('callControl:callEnded', 'callEnded');
  receive('connect');
  await settle();
  expect(sent).toHaveLength(2);
});

test('a sign-in registers the client under the user, and a sign-out as a guest’s, however late the server hears of it', async () => {
  const { sent, receive, broadcasts, user } = setUp();
  await settle();
  receive('connect');
  user.email = 'expert@example.com';
  broadcasts.send('AUTH:USER_LOGGED_IN');
  await settle();
  expect(sent.at(-1)).toEqual([
    'connection:reRegisterConnection',
    { serviceId: '123456789', emailId: 'expert@example.com' },
  ]);
  delete user.email;
  broadcasts.send('AUTH:RESET');
  await settle();
  expect(sent.at(-1)).toEqual([
    'connection:reRegisterConnection',
    { serviceId: '123456789', emailId: undefined },
  ]);
});

test.each([
  ['is known', 0],
  ['comes last', 5000],
])(
  'a sign-in before the line is up registers a new page once, as new, when its number %s',
  async (_, delay) => {
    const { sent, receive, broadcasts, user } = setUp(() => pause(delay).then(() => answer));
    await settle();
    user.email = 'expert@example.com';
    broadcasts.send('AUTH:USER_LOGGED_IN');
    await settle();
    receive('connect');
    await vi.advanceTimersByTimeAsync(10_000);
    expect(sent).toEqual([
      ['connection:registerConnection', { serviceId: '123456789', emailId: 'expert@example.com' }],
    ]);
  },
);

test('nobody is registered while their sign-in is being checked', async () => {
  const { sent, receive, signIn } = setUp();
  signIn.checked = pause(10_000);
  receive('connect');
  await vi.advanceTimersByTimeAsync(9999);
  expect(sent).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(sent).toHaveLength(1);
});

test('a reload that the server asks for waits for the sign-out', async () => {
  const { receive, signIn, reload } = setUp();
  signIn.ended = pause(3000);
  receive('connection:logout', { reload: true });
  await vi.advanceTimersByTimeAsync(2999);
  expect(reload).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(reload).toHaveBeenCalledOnce();
});

test('whoever the server signs out is signed out, also when it says nothing more', async () => {
  const { receive, shell } = await testShell({ user: { role: 'expert' } });
  receive('connection:logout', null);
  await settle();
  expect(shell.auth.isLoggedIn()).toBe(false);
});

test('a server that cannot answer is asked again until it can', async () => {
  const { sent, receive, answers, requests } = setUp(new RequestError(0));
  receive('connect');
  await vi.advanceTimersByTimeAsync(4000);
  expect([requests.length, sent.length]).toEqual([3, 0]);
  answers[ASK] = answer;
  await vi.advanceTimersByTimeAsync(2000);
  expect(sent).toHaveLength(1);
});

test('a client keeps the number that it is registered by; another that the server wants is registered, too', async () => {
  const { connection, storage, sent, receive, answers } = setUp();
  await settle();
  receive('connect');
  await settle();
  receive('connection:registered', { serviceId: '123456789' });
  answers[ASK] = { ...answer, serviceId: '987654321', serviceToken: 'other' };
  await vi.advanceTimersByTimeAsync(2000);
  expect([connection.serviceInformation.serviceId, storage.data.serviceToken]).toEqual([
    '123456789',
    'installation',
  ]);
  receive('connection:refreshServiceInformation');
  // The line may break and come back before the answer.
  receive('connection:registered', { serviceId: '123456789' });
  await vi.advanceTimersByTimeAsync(2000);
  expect(sent.slice(1)).toEqual([
    ['connection:reRegisterConnection', { serviceId: '987654321', emailId: undefined, isReturning: true }],
  ]);
});

test.each<[string, 'connection:refreshServiceInformation' | 'connection:registered']>([
  ['when it changes', 'connection:refreshServiceInformation'],
  ['with the next registration, for a line that was dead then', 'connection:registered'],
])('a client keeps its number under a new password that the server tells %s', async (_when, event) => {
  const { broadcasts, connection, storage, sent, receive, answers } = setUp();
  receive('connect');
  await settle();
  const told = vi.fn();
  broadcasts.on('connection:refreshedServiceInformation', told);
  // Nothing names an app with pages of its own: it would get another number.
  answers[ASK] = { ...answer, serviceId: '987654321', serviceToken: 'other' };
  receive(event, { serviceId: '123456789', password: 'fresh' });
  await vi.advanceTimersByTimeAsync(2000);
  expect([connection.serviceInformation.servicePassword, storage.data.servicePassword]).toEqual([
    'fresh',
    'fresh',
  ]);
  const shown = { serviceID: '123456789', servicePassword: 'fresh', serviceToken: 'installation' };
  expect([told.mock.calls, sent.length]).toEqual([[[shown]], 1]);
});

test('a client that is too old says so and asks no more', async () => {
  const { go, receive, sent } = setUp(new RequestError(400, 'UpdateRequired'));
  await settle();
  expect(go).toHaveBeenCalledWith('UPDATE_REQUIRED');
  expect(vi.getTimerCount()).toBe(0);
  receive('connect');
  await settle();
  expect(sent).toEqual([]);
});

test('an update that the server demands waits for the end of the call', async () => {
  const { answers, call, go, moveTo, receive } = setUp();
  await settle();
  call.id = 'c1';
  answers[ASK] = new RequestError(400, 'UpdateRequired');
  receive('connection:refreshServiceInformation');
  await vi.advanceTimersByTimeAsync(2000);
  expect(go).not.toHaveBeenCalled();
  expect(moveTo('conference')).toBe(true);
  call.id = '';
  expect(moveTo('DASHBOARD')).toMatchObject({ name: 'UPDATE_REQUIRED' });
  expect(moveTo('UPDATE_REQUIRED')).toBe(true);
});

test.each(['a phone in the pocket', 'a phone that is locked while it rings'])(
  '%s, on which one is alone in a call, lets itself be woken, and stays in the call',
  async (phone) => {
    const { call, ringing, appState, hostEvents, receive, socket } = setUp();
    hostEvents.get('ready')?.();
    receive('connect');
    const hangUp = vi.spyOn(socket, 'disconnect').mockImplementation(() => void (socket.connected = false));
    const connect = vi.spyOn(socket, 'connect');
    call.id = 'c1';
    appState.asleep = phone === 'a phone in the pocket';
    ringing.set({ phase: 'ringing' } as Ringing);
    await settle();
    if (!appState.asleep) {
      appState.asleep = true;
      hostEvents.get('pause')?.();
      await settle();
    }
    expect([hangUp.mock.calls.length, connect.mock.calls.length]).toEqual([1, 0]);
    await vi.advanceTimersByTimeAsync(35_000);
    expect(connect).toHaveBeenCalledOnce();
  },
);
