// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { events } from '../../../shared/events.ts';
import { RequestError } from '../../../shared/requests/RequestError.ts';
import type { BroadcastMessages } from '../broadcasts.ts';
import { fakeHttp, lateAnswer, settle } from '../fakes.ts';
import { createStorage } from '../storage/storage.ts';
import { createAuth, initialsOf } from './auth.ts';

const expert = { _id: '1', email: 'expert@example.com', name: 'Anna Berg', role: 'expert' };
const credentials = { email: expert.email, password: 'demo' };

function setUp(
  answers: Record<string, unknown>,
  token: string | null = null,
  offeredToken?: string,
  isPhoneApp = false,
) {
  const page = { notifications: { pushToken: isPhoneApp ? 'phone' : '', pushType: '' } };
  const storage = createStorage(page);
  storage.data.token = token;
  const server = fakeHttp(storage, answers);
  const broadcasts = events<BroadcastMessages>();
  const heard: string[] = [];
  for (const name of ['AUTH:USER_LOGGED_IN', 'AUTH:RESET'] as const)
    broadcasts.on(name, () => heard.push(name));
  const shown = { name: 'login', params: {} };
  const go = vi.fn(async (name: string) => {
    shown.name = name;
    return true;
  });
  const signOut = vi.fn();
  const auth = createAuth({
    http: server.http,
    storage,
    page,
    platform: { isPhoneApp },
    router: { go, current: { get: () => shown, watch: () => () => {} } },
    offeredToken,
    broadcasts,
    logger: { error: () => {} },
    singleSignOn: { signIn: () => Promise.reject(new Error('Stopped')), signOut },
  });
  return { auth, storage, server, broadcasts, heard, go, signOut };
}

beforeEach(() => localStorage.clear());
afterEach(() => vi.useRealTimers());

test('a sign-in holds the user, tells everybody, and gives up a sign-on that had begun', async () => {
  const { auth, storage, heard } = setUp({
    'POST /auth/local': { token: 'new' },
    'GET /api/users/me': expert,
  });
  storage.data.signOnBegun = Date.now();
  await auth.login(credentials);
  expect(storage.data.signOnBegun).toBeUndefined();
  expect(auth.getCurrentUser()).toEqual(expert);
  expect([storage.data.token, ...heard]).toEqual(['new', 'AUTH:USER_LOGGED_IN']);
});

test.each([
  ['its sign-in', { token: 'new', pushToken: 'old', pushType: 'FCM' }, 'old'],
  ['its push token', { token: 'other', pushToken: 'phone', pushType: 'FCM' }, 'phone'],
  ['nothing', { token: 'other', pushToken: 'tablet', pushType: 'FCM' }, undefined],
])("a phone knows its own among the user's push registrations by %s", async (_, entry, pushToken) => {
  const answers = {
    'POST /auth/local': { token: 'new' },
    'GET /api/users/me': { ...expert, pushInfo: [entry] },
  };
  const phone = setUp(answers, null, undefined, true);
  await phone.auth.login(credentials);
  expect(phone.storage.data.pushInfo?.pushToken).toBe(pushToken);

  const browser = setUp(answers);
  await browser.auth.login(credentials);
  expect(browser.auth.getCurrentUser()).toEqual(expert);
});

test.each([
  ['a refused password', { 'POST /auth/local': 401 }, 401],
  ['a user who cannot be loaded', { 'POST /auth/local': { token: 'new' }, 'GET /api/users/me': 500 }, 500],
])('%s is reported and changes nothing else', async (_what, answers, status) => {
  const { auth, storage, heard, go } = setUp(answers);
  await expect(auth.login(credentials)).rejects.toMatchObject({ status });
  expect([auth.isLoggedIn(), storage.data.token]).toEqual([false, '']);
  expect(heard).toEqual([]);
  expect(go).not.toHaveBeenCalled();
});

test('an administrator comes to their own page, an api-user never in', async () => {
  const answers = { 'POST /auth/local': { token: 'new' }, 'GET /api/users/me': { ...expert, role: 'admin' } };
  const admin = setUp(answers);
  await admin.auth.login(credentials);
  expect(admin.go).toHaveBeenCalledWith('ADMIN');

  const machine = setUp({ ...answers, 'GET /api/users/me': { ...expert, role: 'api-user' } });
  await machine.auth.login(credentials);
  expect(machine.auth.isLoggedIn()).toBe(false);
  expect(machine.heard).toEqual(['AUTH:RESET'] as const);
  expect(machine.server.requests.at(-1)).toMatchObject({ call: 'POST /auth/local/logout', token: 'new' });
});

test('an ended sign-in is reset at the start and leads to the sign-in page', async () => {
  const { auth, storage, broadcasts, go } = setUp({ 'GET /auth/local/checkLogin': 401 }, 'old');
  // A call is left while its member is still known.
  const leaving: unknown[] = [];
  broadcasts.on('AUTH:SIGNING_OUT', () => leaving.push(storage.data.token));
  expect(await auth.checkLoginInformation()).toBe('error');
  expect([leaving, storage.data.token]).toEqual([['old'], '']);
  expect(go).toHaveBeenCalledWith('login');
});

test.each([
  ['no network', 'GET /auth/local/checkLogin', new RequestError(0)],
  ['a failing proxy', 'GET /auth/local/checkLogin', 502],
  ['a server that is overrun', 'GET /api/users/me', 429],
  ["a hotspot's own page", 'GET /api/users/me', '<html>'],
  ["a proxy's own page", 'GET /auth/local/checkLogin', '<html>'],
])('with %s the check is repeated until it is answered', async (_what, call, failure) => {
  vi.useFakeTimers();
  const answers = { 'GET /auth/local/checkLogin': { token: 'renewed' }, 'GET /api/users/me': expert };
  const { auth, storage, server, heard, go } = setUp({ ...answers, [call]: failure }, 'old');
  const outcomes = Promise.all([auth.checkLoginInformation(), auth.isLoggedInAsync()]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect([server.http.isUnanswered.get(), heard]).toEqual([true, []]);

  Object.assign(server.answers, answers);
  await vi.advanceTimersByTimeAsync(2000);
  expect(await outcomes).toEqual(['ok', true]);
  expect([server.http.isUnanswered.get(), storage.data.token]).toEqual([false, 'renewed']);
  expect(heard).toEqual(['AUTH:USER_LOGGED_IN']);
  expect(go).not.toHaveBeenCalled();
});

test('a server that fails at an ended sign-in, time after time, locks nobody out', async () => {
  vi.useFakeTimers();
  const { auth, storage, go } = setUp({ 'GET /auth/local/checkLogin': 500 }, 'old');
  const outcome = auth.checkLoginInformation();
  await vi.advanceTimersByTimeAsync(60_000);
  expect([await outcome, storage.data.token]).toEqual(['error', '']);
  expect(go).toHaveBeenCalledWith('login');
});

test.each([
  ['good', 'ok', 'good'],
  ['junk', 'error', ''],
])('the token "%s" of a single sign-on ends "%s" with "%s"', async (offered, outcome, kept) => {
  const { auth, storage, server } = setUp({ 'GET /api/users/me': expert }, null, offered);
  server.answers['GET /auth/local/checkLogin'] = () => {
    const token = server.requests.at(-1)?.token;
    return token === 'junk' ? 401 : { token };
  };
  expect([await auth.checkLoginInformation(), storage.data.token]).toEqual([outcome, kept]);
});

test('signing out is complete at once, however slow the server is', async () => {
  const { auth, storage, server, go } = setUp({
    'POST /auth/local': { token: 'mine' },
    'GET /api/users/me': expert,
    'POST /auth/local/logout': new Promise(() => {}),
  });
  await auth.login(credentials);
  expect(document.cookie).toBe('token=mine');
  const personal = ['redux-state:remoteServiceLocal', 'redux-state:recordingAgreement'];
  for (const key of personal) localStorage.setItem(key, '{"callID":"123456789"}');
  await auth.logout();
  expect([auth.isLoggedIn(), storage.data.token, storage.data.features]).toEqual([false, '', null]);
  expect([document.cookie, ...personal.map((key) => localStorage.getItem(key))]).toEqual(['', null, null]);
  expect(go).toHaveBeenLastCalledWith('DASHBOARD');
  expect(server.requests.at(-1)).toEqual({
    call: 'POST /auth/local/logout',
    token: 'mine',
    body: { email: expert.email },
  });
});

test('a sign-out also ends the one at the identity provider', async () => {
  const ssoInfo = { type: 'saml', name: 'Our House', logoutURL: 'https://idp.example/out' };
  const answers = { 'GET /auth/local/checkLogin': { token: 'mine', ssoInfo }, 'GET /api/users/me': expert };
  const accepted = setUp(answers, 'mine');
  await accepted.auth.checkLoginInformation();
  await accepted.auth.logout();
  await settle();
  expect(accepted.signOut).toHaveBeenCalledExactlyOnceWith('/auth/saml/Our%20House/logout/idp');

  const failed = setUp({ ...answers, 'POST /auth/local/logout': 500 }, 'mine');
  await failed.auth.checkLoginInformation();
  await failed.auth.logout();
  await settle();
  expect(failed.signOut).toHaveBeenCalledExactlyOnceWith(ssoInfo.logoutURL);
  expect(failed.go).toHaveBeenLastCalledWith('login');
});

test('the page may go only when the identity provider has had its time', async () => {
  vi.useFakeTimers();
  const farewell = lateAnswer();
  const { auth, signOut } = setUp(
    {
      'GET /auth/local/checkLogin': { token: 'mine', ssoInfo: { type: 'saml', name: 'house' } },
      'GET /api/users/me': expert,
      'POST /auth/local/logout': farewell.answer,
    },
    'mine',
  );
  await auth.checkLoginInformation();
  await auth.logout();
  const reload = vi.fn();
  void auth.whenSignedOut().then(reload);
  await vi.advanceTimersByTimeAsync(5000);
  farewell.arrive({});
  await vi.advanceTimersByTimeAsync(999);
  expect([signOut.mock.calls.length, reload.mock.calls.length]).toEqual([1, 0]);
  await vi.advanceTimersByTimeAsync(1);
  expect(reload).toHaveBeenCalled();
});

test('a sign-out that the server has not heard when the app is closed is told by the next start, once', async () => {
  // Two people, one after the other.
  for (const token of ['mine', 'theirs']) {
    const closed = setUp({ 'POST /auth/local/logout': new RequestError(0) }, token);
    await closed.auth.logout();
  }
  const { server, storage } = setUp({ 'POST /auth/local/logout': {} });
  await settle();
  expect(server.requests).toMatchObject([
    { call: 'POST /auth/local/logout', token: 'mine' },
    { call: 'POST /auth/local/logout', token: 'theirs' },
  ]);
  expect(storage.data.farewells).toEqual([]);
});

type Ending = (needs: Pick<ReturnType<typeof setUp>, 'auth' | 'storage'>) => unknown;
test.each<[string, Ending, string[]]>([
  ['signs out', ({ auth }) => auth.logout(), ['mine']],
  ['resets all settings', ({ auth }) => auth.resetLoginInformation(), ['mine']],
  [
    'signs out and chooses another server',
    async ({ auth, storage }) => {
      await auth.logout();
      storage.data.credentials = { hostname: 'https://other.example' };
    },
    [],
  ],
])(
  'when somebody %s without a line, their own server hears of it once it is back',
  async (_, end, tokens) => {
    vi.useFakeTimers();
    const { auth, storage, server } = setUp({ 'POST /auth/local/logout': new RequestError(0) }, 'mine');
    await end({ auth, storage });
    await vi.advanceTimersByTimeAsync(60_000);
    server.answers['POST /auth/local/logout'] = {};
    server.requests.length = 0;
    await vi.advanceTimersByTimeAsync(60_000);
    expect(server.requests.map(({ token }) => token)).toEqual(tokens);
  },
);

test('an answer that comes after the sign-out does not bring the user back', async () => {
  const late = lateAnswer();
  const { auth, storage } = setUp(
    { 'GET /auth/local/checkLogin': late.answer, 'GET /api/users/me': expert },
    'old',
  );
  const outcome = auth.checkLoginInformation();
  await auth.logout();
  late.arrive({ token: 'renewed' });
  expect(await outcome).toBe('notLoggedIn');
  expect([auth.isLoggedIn(), storage.data.token]).toEqual([false, '']);
});

test.each([
  ['Anna Maria Berg', 'AB'],
  ['anna', 'AN'],
  [' Berg', 'BE'],
  ['Zoë Ruiz', 'ZR'],
  ['Özlem Kaya', 'ÖK'],
  ['Юлия', 'ЮЛ'],
  ['𠮷田 健', '𠮷健'],
  ['', ''],
])('the initials of "%s" are "%s"', (name, initials) => {
  expect(initialsOf(name)).toBe(initials);
});

test('a page that rests leaves the sign-in alone that has begun in another tab since', async () => {
  const { auth, storage, go } = setUp({ 'GET /auth/local/checkLogin': 401 }, 'old');
  await go('OTHER_INSTANCE_LOGGED_IN');
  localStorage.setItem('ngStorage-token', '"of the other tab"');
  expect(await auth.checkLoginInformation()).toBe('notLoggedIn');
  expect([localStorage.getItem('ngStorage-token'), storage.data.token]).toEqual([
    '"of the other tab"',
    'old',
  ]);
  expect(go).toHaveBeenCalledTimes(1);
});
