// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';

import { events } from '../../../shared/events.ts';
import type { BroadcastMessages } from '../broadcasts.ts';
import { fakeHttp, fakeSocket, lateAnswer, settle } from '../fakes.ts';
import { HttpError } from '../server/http.ts';
import { createStorage } from '../storage.ts';
import { createAuth, initialsOf } from './auth.ts';

const expert = { _id: '1', email: 'expert@example.com', name: 'Anna Berg', role: 'expert' };
const credentials = { email: expert.email, password: 'demo' };

function setUp(answers: Record<string, unknown>, token: string | null = null) {
  const page = { notifications: { pushToken: '', pushType: '' } };
  const storage = createStorage(page);
  storage.data.token = token;
  const server = fakeHttp(storage, answers);
  const { socket, receive } = fakeSocket();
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
    platform: { isPhoneApp: false },
    router: { go, current: { get: () => shown, watch: () => () => {} } },
    socket,
    broadcasts,
    logger: { error: () => {} },
    singleSignOn: { signIn: () => Promise.reject(new Error('Stopped')), signOut },
  });
  return { auth, storage, server, receive, heard, go, signOut };
}

beforeEach(() => localStorage.clear());

test('a sign-in holds the user and tells everybody', async () => {
  const { auth, storage, heard } = setUp({
    'POST /auth/local': { token: 'new' },
    'GET /api/users/me': expert,
  });
  await auth.login(credentials);
  expect(auth.getCurrentUser()).toEqual(expert);
  expect([storage.data.token, ...heard]).toEqual(['new', 'AUTH:USER_LOGGED_IN']);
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
  const { auth, storage, go } = setUp({ 'GET /auth/local/checkLogin': 401 }, 'old');
  expect(await auth.checkLoginInformation()).toBe('error');
  expect(storage.data.token).toBe('');
  expect(go).toHaveBeenCalledWith('login');
});

test('a start without a network keeps the sign-in and checks it when the server is back', async () => {
  const { auth, storage, server, receive, heard, go } = setUp(
    { 'GET /auth/local/checkLogin': new HttpError(0, undefined), 'GET /api/users/me': expert },
    'old',
  );
  expect(await auth.checkLoginInformation()).toBe('error');
  expect(storage.data.token).toBe('old');
  expect(go).not.toHaveBeenCalled();

  server.answers['GET /auth/local/checkLogin'] = { token: 'renewed' };
  receive('connect');
  await settle();
  expect([auth.getRole(), storage.data.token]).toEqual(['expert', 'renewed']);
  expect(heard).toEqual(['AUTH:USER_LOGGED_IN']);
});

test('signing out is complete at once, however slow the server is', async () => {
  const { auth, storage, server, go } = setUp({
    'POST /auth/local': { token: 'mine' },
    'GET /api/users/me': expert,
    'POST /auth/local/logout': new Promise(() => {}),
  });
  await auth.login(credentials);
  expect(document.cookie).toBe('token=mine');
  localStorage.setItem('redux-state:remoteServiceLocal', '{"lastUsedServiceNumbers":["123456789"]}');
  await auth.logout();
  expect([auth.isLoggedIn(), storage.data.token, storage.data.features]).toEqual([false, '', null]);
  expect([document.cookie, localStorage.getItem('redux-state:remoteServiceLocal')]).toEqual(['', null]);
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
  ['Юлия', ''],
  ['', ''],
])('the initials of "%s" are "%s"', (name, initials) => {
  expect(initialsOf(name)).toBe(initials);
});
