/*
 * Talks to running platforms over HTTP, sockets and raw connections, and checks what callers get:
 * sign-ins and when they end, service numbers, pages and their caching, redirects. The tests of
 * plain requests share one platform, filled with a few small pages before they run. Those about
 * settings, restarts and the folder's lock start their own, because they need other options or a
 * start that fails.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';

import type { ServiceInformationAnswer } from '../src/protocol/connection.ts';
import { createPlatform } from './server.ts';
import { connectClient, request, restOf, signIn, startPlatform, type TestPlatform } from './testing.ts';

vi.setConfig({ testTimeout: 20_000 });

const DAY = 24 * 60 * 60 * 1000;
const HASHED = '/assets/index-DqX3a81b.js';
/**
 * A hash without capitals or digits looks like an ordinary word, yet must be recognised as one.
 */
const HASHED_IN_SMALL_LETTERS = '/assets/Dialog-hnrldsll.js';
let platform: TestPlatform;

beforeAll(async () => {
  platform = await startPlatform();
  // Written after the start, so the platform has to find files that were not there when it began.
  const files = {
    'index.html': 'the shell',
    'widgets/index.html': 'the widgets app',
    [HASHED]: 'code '.repeat(1000),
    [HASHED_IN_SMALL_LETTERS]: 'code',
  };
  for (const [name, content] of Object.entries(files)) {
    // The two dots after the file name lead to its parent folder, which must exist before the file
    // is written.
    await mkdir(join(platform.folder, name, '..'), { recursive: true });
    await writeFile(join(platform.folder, name), content);
  }
});

afterAll(() => platform.close());
// A test that fails halfway would otherwise leave its false date to the next.
afterEach(() => {
  vi.useRealTimers();
});

const login = (email: string, password = 'demo') =>
  request(platform, '/auth/local', { body: { email, password } });

test('refuses a sign-in with the reason that the client tells apart', async () => {
  // The capital and the trailing space must not matter.
  expect((await login('Expert@example.com ')).data).toEqual({ token: expect.any(String) });
  expect((await login('inactive@example.com')).data).toBe('AccountInactive');
  // With a wrong password the answer doesn't tell that the account is inactive; only the right
  // one, as above, reveals it.
  expect((await login('inactive@example.com', 'wrong')).data).toEqual({ message: 'CredentialsNotFound' });
  expect((await login('blocked@example.com')).data).toMatchObject({ message: 'AccountBlocked' });

  expect((await request(platform, '/auth/local', { body: '{oops' })).status).toBe(400);
});

test('a sign-in ends seven days after its last use, never while its client is there, and at the sign-out', async () => {
  const token = await signIn(platform, 'expert');
  const status = async (path: string) => (await request(platform, path, { token })).status;
  // Only the date is false. Timers stay real, so sockets and waiting go on working.
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.setSystemTime(Date.now() + 6 * DAY);
  expect(await status('/api/users/me')).toBe(200);
  // Day 12 since the sign-in but only 6 since its last use, so it still holds.
  vi.setSystemTime(Date.now() + 6 * DAY);
  const client = await connectClient(platform, { token });
  // Twenty days without a request would end the sign-in, were the client not connected.
  vi.setSystemTime(Date.now() + 20 * DAY);
  await client.register('connection:reRegisterConnection');
  vi.setSystemTime(Date.now() + 20 * DAY);
  client.socket.disconnect();
  const admin = restOf(platform, await signIn(platform, 'admin'));
  // The seven days count from when the platform has noticed the parting, so the clock may move on
  // only after that.
  await vi.waitFor(async () => expect(await admin('GET /api/connection/activeConnections')).toEqual([]));
  // Six days after the parting the token still works, and this use starts the seven days again;
  // the eight that follow are too many.
  vi.setSystemTime(Date.now() + 6 * DAY);
  expect(await status('/api/users/me')).toBe(200);
  vi.setSystemTime(Date.now() + 8 * DAY);
  expect(await status('/api/users/me')).toBe(401);
  vi.useRealTimers();

  // Back on the real date the same token works again: its refusal above came from the date alone,
  // and the sign-out below is what ends it for good.
  const { data } = await request(platform, '/api/users/me/', { token });
  expect(data).toMatchObject({ email: 'expert@example.com', role: 'expert' });
  expect(data).not.toHaveProperty('password');
  await request(platform, '/auth/local/logout', { token, body: {} });
  expect(await status('/auth/local/checkLogin')).toBe(401);
});

test('a client keeps its service number by its cookie', async () => {
  const first = await request(platform, '/api/connection?version=4.4.0');
  expect(first.data).toMatchObject({ serviceId: expect.stringMatching(/^\d{9}$/) });
  expect(first.data).toMatchObject({ password: expect.stringMatching(/^\d{5}$/) });
  // Only the name and value go back to the server, not the attributes after the first semicolon.
  const Cookie = first.headers.get('Set-Cookie')!.split(';')[0]!;
  // Versions are compared number by number: as text, 4.10.0 would come before 4.3.9 and be refused
  // like it.
  const again = await request(platform, '/api/connection?version=4.10.0', { headers: { Cookie } });
  const { serviceId, password } = first.data as ServiceInformationAnswer;
  expect(again.data).toMatchObject({ serviceId, password });
  // Without the cookie the caller counts as a new client.
  const other = await restOf(platform)('GET /api/connection', { query: { version: '4.4.0' } });
  expect(other.serviceId).not.toBe(serviceId);
  const old = await request(platform, '/api/connection?version=4.3.9');
  expect([old.status, old.data]).toEqual([400, 'UpdateRequired']);
});

test('personal answers need a sign-in; the start of a guest does not', async () => {
  const status = async (path: string) => (await request(platform, path)).status;
  for (const path of [
    '/api/users/me',
    '/api/users/me/teams',
    '/api/training/me/progress',
    '/api/files/config',
  ]) {
    expect(await status(path), path).toBe(401);
  }
  for (const path of [
    '/api/features/enabled/',
    '/api/sso/active',
    '/api/callControl-scheduling/get/config',
  ]) {
    expect(await status(path), path).toBe(200);
  }
  expect(await status('/api/callControl-scheduling/invitation/nothing/here')).toBe(404);
  // An unknown path under /api gets a 404, not the shell that unknown pages get.
  expect(await status('/api/unheard-of')).toBe(404);
});

// Paths that look like pages fall back to the start page of their app, so that its own routing can
// take over. A missing file is a 404, encoded dots do not lead out of the folder, and what cannot
// be decoded is a 400.
test.each([
  ['/', 200, 'the shell'],
  ['/join/call/invite', 200, 'the shell'],
  ['/widgets', 200, 'the widgets app'],
  ['/widgets/conference', 200, 'the widgets app'],
  ['/assets/missing.js', 404, 'Not found'],
  ['/%2e%2e%2f%2e%2e%2fetc/passwd.txt', 404, 'Not found'],
  ['/%zz', 400, 'Bad request'],
  ['/assets/css/custom-react.css', 200, ''],
])('answers %s with %i', async (path, status, text) => {
  const answer = await request(platform, path);
  expect([answer.status, answer.data]).toEqual([status, text]);
});

test('pages travel compressed; files named after their content are kept for good', async () => {
  const file = await fetch(`${platform.address}${HASHED}`, { headers: { 'Accept-Encoding': 'gzip, br' } });
  expect(file.headers.get('Content-Encoding')).toBe('br');
  expect(file.headers.get('Cache-Control')).toContain('immutable');
  // fetch has unpacked the answer by now: "code " a thousand times is 5000 characters.
  expect(await file.text()).toHaveLength(5000);
  const other = await request(platform, HASHED_IN_SMALL_LETTERS);
  expect(other.headers.get('Cache-Control')).toContain('immutable');

  const start = await request(platform, '/');
  expect(start.headers.get('Cache-Control')).toBe('no-cache');
  // Sending the ETag back asks whether the page has changed; 304 spares the body.
  const headers = { 'If-None-Match': start.headers.get('ETag')! };
  expect((await request(platform, '/', { headers })).status).toBe(304);
});

test.each([
  ['/contacts?tab=1', true],
  ['/widgets/', true],
  [HASHED, false],
  ['/api/nothing', false],
])('%s asked of "localhost" moves to the number: %s', async (path, moves) => {
  // Followed automatically, the redirect would hide its Location.
  const answer = await fetch(platform.address.replace('127.0.0.1', 'localhost') + path, {
    redirect: 'manual',
  });
  expect(answer.headers.get('Location')).toBe(moves ? platform.address + path : null);
});

test('callers who hang up in the middle of a handshake harm nobody', async () => {
  const { hostname, port } = new URL(platform.address);
  const head = 'Host: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n';
  // Half of the hundred calls ask for /sip and half for a path that nobody serves, so both ways of
  // handling an upgrade are hit.
  for (let call = 0; call < 100; call++) {
    await new Promise((resolve) => {
      const line = connect(Number(port), hostname, () => {
        // Resets the connection as soon as the request is written, so the answer meets a line that
        // is gone.
        line.write(`GET /${call % 2 ? 'sip' : 'nothing'} HTTP/1.1\r\n${head}`, () => line.resetAndDestroy());
      });
      // Without a listener, an error on the socket would end the test run.
      line.on('error', () => {}).on('close', resolve);
    });
  }
  expect((await request(platform, '/')).status).toBe(200);
});

test('pages need not wait for a crowd that signs in', async () => {
  let answered = 0;
  // All twelve requests are sent before the page is asked for. If hashing passwords held
  // everything up, most would be answered before it.
  const crowd = Array.from({ length: 12 }, async (_, guess) => {
    await login(`${guess}@example.com`);
    answered++;
  });
  await request(platform, '/');
  expect(answered).toBeLessThan(6);
  // Lets the rest finish, so that they do not slow down or outlive the next test.
  await Promise.all(crowd);
});

// An address open to others or a proxy in front calls for a demo password of one's own. The last
// row has one, so only its proxy can be refused.
test.each([
  [{ host: '0.0.0.0' }, 'DEMO_PASSWORD'],
  [{ proxy: '127.0.0.1' }, 'DEMO_PASSWORD'],
  [{ proxy: 'localhost', demoPassword: 'own' }, 'PROXY'],
])('the platform does not start for other machines with %j', async (settings, word) => {
  const folders = { data: platform.folder, pages: platform.folder };
  await expect(createPlatform({ ...folders, ...settings })).rejects.toThrow(word);
});

test('whoever starts the platform for all machines reads an address that has a camera', async () => {
  const platform = await startPlatform({ host: '0.0.0.0', demoPassword: 'own' });
  expect(platform.address).toMatch(/^http:\/\/127\.0\.0\.1:\d+$/);
  await platform.close();
});

test('accounts follow a changed demo password', async () => {
  const settings = { demoPassword: 'first' };
  const platform = await startPlatform(settings);
  // The platform was given this very object, so the restart reads the new password from it.
  settings.demoPassword = 'second';
  await platform.restart();
  expect(await signIn(platform, 'expert', 'first')).toBeUndefined();
  expect(await signIn(platform, 'expert', 'second')).toBeTypeOf('string');
  await platform.close();
});

test('a folder takes one platform at a time, and the next when that one was killed', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'platform-'));
  // Plays a platform that holds the folder, in a process that can be killed: it locks the
  // database, writes down its process number and stays alive. The global variable keeps the
  // database from being collected, which could release the lock.
  const script = `
    import Database from 'libsql';
    import { writeFileSync } from 'node:fs';
    globalThis.lock = new Database(process.argv[1] + '/lock');
    lock.exec('BEGIN EXCLUSIVE');
    writeFileSync(process.argv[1] + '/process', String(process.pid));
    console.log('ready');
    setInterval(() => {}, 1000);`;
  const first = spawn(process.execPath, ['--input-type=module', '-e', script, folder]);
  // Once "ready" arrives, the lock is held and the number is written.
  await once(first.stdout, 'data');
  const start = () => createPlatform({ data: folder, pages: folder });
  await expect(start()).rejects.toThrow(`process ${first.pid}`);
  // Leaves no chance to tidy up: the system frees the lock, but the file with the number stays and
  // must not stop the next start.
  first.kill('SIGKILL');
  await once(first, 'exit');
  await (await start()).close();
  // A lock file that is no database must be reported as such, not taken for a folder in use.
  await writeFile(join(folder, 'lock'), 'something else'.repeat(99));
  await expect(start()).rejects.toThrow('not a database');
  await rm(folder, { recursive: true });
});
