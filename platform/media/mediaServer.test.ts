/*
 * Runs the media server on a real HTTP server and talks to it as SIP clients over WebSockets. The
 * tests share one server and its three accounts, so each begins with the connections and calls of
 * the one before cleared away. What they check is mostly the status in the text of the answer, or
 * that the server dropped the socket.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';

import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { WebSocket } from 'ws';

import { createMediaServer } from './mediaServer.ts';
import { connectSip, request } from './testing.ts';

const media = createMediaServer();
const server = createServer().on('upgrade', media.upgrade);

beforeAll(async () => {
  // The index makes the room: ann has 5000, bob 5001 and cem 5002.
  for (const [index, username] of ['ann', 'bob', 'cem'].entries()) {
    media.addAccount({ username, password: 'right', rooms: [`500${index}`] });
  }
  // Port 0 lets the system choose a free one, which `connect` can read only once the server is
  // listening.
  await once(server.listen(0, '127.0.0.1'), 'listening');
});
// Real timers come back before the next test waits for anything. Stopping drops connections and
// ends calls, but accounts and what they have dialled remain.
afterEach(() => {
  vi.useRealTimers();
  media.stop();
  media.start();
});
afterAll(async () => {
  await media.close();
  server.close();
});

const connect = () => connectSip(`ws://127.0.0.1:${(server.address() as AddressInfo).port}`);

async function signedIn(username = 'ann') {
  const client = await connect();
  await client.signIn(username);
  return client;
}

test('an account opens its own rooms only, and proves its password for each call', async () => {
  const { ask, signIn, dial } = await connect();
  expect(await ask('INVITE', 'sip:5000@host')).toContain(' 403 ');
  expect(await signIn('ann', 'wrong')).toContain(' 403 ');
  expect(await signIn('eve')).toContain(' 403 ');
  // The failed sign-ins have left the connection a stranger's.
  expect(await ask('INVITE', 'sip:5000@host')).toContain(' 403 ');

  const welcome = await signIn('ann');
  expect(welcome).toContain(' 200 ');
  expect(welcome).toContain('Contact: <sip:x@x.invalid;transport=ws>;expires=600');
  // A connection that is ann's can't turn into bob's, even with his right password.
  expect(await signIn('bob')).toContain(' 403 ');
  expect(await ask('INVITE', 'sip:5000@host')).toContain(' 407 ');
  expect(await dial(5000, { as: ['ann', 'wrong'] })).toContain(' 403 ');
  expect(await dial(5001)).toContain(' 403 ');
  // Room 5001 belongs to somebody else and is forbidden, whereas 9999 belongs to no account and is
  // gone.
  expect(await dial(9999)).toContain(' 410 ');
  expect(await dial(5000, { offer: '' })).toContain(' 488 ');
  expect(await ask('BYE', 'sip:5000@host')).toContain(' 481 ');
});

test('a session lasts two minutes at least, outlives its media, and ends unless it is refreshed', async () => {
  const { ask, dial, next } = await signedIn();
  expect(await ask('INVITE', 'sip:5000@host', ['Session-Expires: 90'])).toMatch(/ 422 .*Min-SE: 120/s);

  // Only these two are faked, after the sign-in, so that the sockets go on working in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const extra = ['Session-Expires: 120'];
  expect(await dial(5000, { extra })).toMatch(/ 200 .*Session-Expires: 120;refresher=uac/s);
  media.cut();
  media.restore();
  // Two rounds of 119 seconds make 238, well past the 120 agreed on, so the call survives only if
  // each refresh starts the time anew.
  for (let refresh = 0; refresh < 2; refresh += 1) {
    vi.advanceTimersByTime(119_000);
    expect(await ask('UPDATE', 'sip:room@host', extra)).toContain(' 200 ');
  }
  vi.advanceTimersByTime(120_000);
  expect(await next()).toMatch(/^BYE sip:x@x.invalid;transport=ws SIP/);
});

test('a call goes on when its socket breaks, until its end is said over another', async () => {
  const first = await signedIn();
  expect(await first.dial(5000)).toContain(' 200 ');
  first.socket.terminate();
  await first.dropped;

  const second = await signedIn();
  // Nobody hears an end that names another transport than its socket.
  second.socket.send(request('BYE', 'sip:room@media.invalid').replace('/WS ', '/WSS '));
  // Had the BYE before been heard, the call would be over and this one would get the 481.
  expect(await second.ask('BYE', 'sip:room@media.invalid')).toContain(' 200 ');
  expect(await second.ask('BYE', 'sip:room@media.invalid')).toContain(' 481 ');
});

// Twenty fragments are more than the 16 allowed, and 40,000 characters more than the 32 KB. The
// 5000 are within that size, so a tighter limit for those not signed in has to catch them.
test.each<[string, number, (socket: WebSocket) => void]>([
  ['questions', 11, (socket) => socket.send(request('OPTIONS', 'sip:host'))],
  ['pings', 11, (socket) => socket.ping()],
  ['crumbs of a message', 20, (socket) => socket.send('x', { fin: false })],
  ['one huge message', 1, (socket) => socket.send('x'.repeat(40_000))],
  ['more than a sign-in needs', 1, (socket) => socket.send('x'.repeat(5000))],
])('drops a stranger who floods it with %s', async (_, count, send) => {
  const { socket, dropped } = await connect();
  for (let sent = 0; sent < count; sent += 1) send(socket);
  expect(await dropped).toBe(true);
});

test('drops a member who asks on and never reads', async () => {
  const { socket, dropped } = await signedIn();
  socket.pause();
  // Just under the 32 KB a message may have, so that its size alone is no reason to drop the
  // member.
  const echoed = request('OPTIONS', 'sip:host', [`Via: ${'x'.repeat(30_000)}`]);
  await vi.waitUntil(
    () => {
      for (let sent = 0; sent < 50; sent += 1) socket.send(echoed);
      return socket.readyState !== socket.OPEN;
    },
    { timeout: 4000 },
  );
  expect(await dropped).toBe(true);
});

// The stranger and 200 more make 201, one too many, and bob's first connection and eight more make
// nine where eight may stay. Ann counts in neither group.
test('the oldest connections give way to a crowd, but no member to strangers', async () => {
  const [member, stranger, double] = [await signedIn(), await connect(), await signedIn('bob')];
  await Promise.all(Array.from({ length: 200 }, connect));
  for (let more = 0; more < 8; more += 1) await signedIn('bob');
  await Promise.all([stranger.dropped, double.dropped]);
  expect(await member.ask('OPTIONS', 'sip:host')).toContain(' 200 ');
});

// Dials are counted for the account and not the connection, and the count outlasts a test. Hence
// cem, who dials nowhere else. Offers without content use up the 90 without starting a call.
test('an account cannot dial without end, not on a new connection either', async () => {
  const attempt = { as: ['cem', 'right'], offer: '' };
  const { dial } = await signedIn('cem');
  for (let dialled = 0; dialled < 90; dialled += 1) await dial(5002, attempt);
  expect(await (await signedIn('cem')).dial(5002, attempt)).toContain(' 503 ');
});
