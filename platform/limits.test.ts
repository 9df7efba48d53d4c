import { once } from 'node:events';
import { createServer, request as open } from 'node:http';
import { connect, type AddressInfo } from 'node:net';

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';

import { shareConnections } from './core/limits/connectionLimits.ts';
import { DAY } from './core/time.ts';
import {
  connectClient,
  request,
  signIn as tokenOf,
  startPlatform,
  type TestClient,
  type TestPlatform,
} from './testing.ts';

vi.setConfig({ testTimeout: 30_000 });

const PASSWORD = 'own';
const signIn = (at: TestPlatform, name: string) => tokenOf(at, name, PASSWORD);

let platform: TestPlatform;
beforeEach(async () => {
  platform = await startPlatform({ proxy: '127.0.0.1', demoPassword: PASSWORD });
});
afterEach(() => {
  // The real clock is put back before closing, and here rather than in the tests that fake it, so
  // that a failed test leaves no faked clock to the next.
  vi.useRealTimers();
  return platform.close();
});

const from = (caller: string) => ({ 'X-Forwarded-For': `10.9.9.9, ${caller}` });
const times = <T>(length: number, make: (count: number) => T) =>
  Array.from({ length }, (_, count) => make(count));

async function login(at: TestPlatform, caller: string, password: string) {
  const body = { email: 'admin@example.com', password };
  return (await request(at, '/auth/local', { body, headers: from(caller) })).data;
}

test('wrong passwords lock out the one who guesses, not the owner of the account', async () => {
  await Promise.all(times(5, () => login(platform, '10.0.0.1', 'guess')));
  expect(await login(platform, '10.0.0.1', PASSWORD)).toMatchObject({ message: 'AccountBlocked' });
  expect(await login(platform, '10.0.0.2', PASSWORD)).toHaveProperty('token');
});

test('a stranger who owns many addresses holds up no other sign-in', async () => {
  let answered = 0;
  // The addresses differ in their fourth group, so each guess comes from another /64 network
  // within the same /48.
  const guesses = times(20, async (guess) => {
    await login(platform, `2001:db8:1:${guess}::1`, 'guess');
    answered++;
  });
  expect(await login(platform, '10.0.0.2', PASSWORD)).toHaveProperty('token');
  // The right sign-in was sent last. Had it queued behind all twenty guesses, `answered` would be
  // near 20 here.
  expect(answered).toBeLessThan(6);
  await Promise.all(guesses);
});

test('only a proxy is believed when it names the caller', async ({ onTestFinished }) => {
  // Started without a proxy, so the addresses in the headers are ignored and all five guesses
  // count for one caller. A sixth address doesn't help either.
  const direct = await startPlatform();
  onTestFinished(() => direct.close());
  await Promise.all(times(5, (guess) => login(direct, `10.0.0.${guess}`, 'guess')));
  expect(await login(direct, '10.0.0.9', 'demo')).toMatchObject({ message: 'AccountBlocked' });
});

test('a crowd behind one address is served; a flood is refused, for its sender and its route only', async () => {
  const crowd = await Promise.all(times(300, () => request(platform, '/api/connection')));
  expect(new Set(crowd.map(({ status }) => status))).toEqual(new Set([200]));

  const token = await signIn(platform, 'expert');
  const flood = new AbortController();
  const body = { data: 'x', options: { width: 1 } };
  const ask = () =>
    fetch(`${platform.address}/api/qrcode`, {
      method: 'POST',
      body: JSON.stringify(body),
      signal: flood.signal,
    });
  // The outcomes are turned round: a served request rejects and a refused one fulfils, so
  // `Promise.any` yields the first refusal without waiting for the rest. If all hundred were
  // served, it would reject and fail the test.
  const refusal = await Promise.any(
    times(100, () => ask().then((answer) => (answer.ok ? Promise.reject(answer) : answer))),
  );
  expect([refusal.status, refusal.headers.get('Retry-After')]).toEqual([429, '10']);
  // Each of these differs from the flood in one thing: a signed-in user, another address, another
  // route.
  const others = await Promise.all([
    request(platform, '/api/qrcode', { body, token }),
    request(platform, '/api/qrcode', { body, headers: from('10.0.0.2') }),
    request(platform, '/api/sso/active'),
  ]);
  expect(others.map(({ status }) => status)).toEqual([200, 200, 200]);
  flood.abort();
});

test('the request after one that was too large is answered', async () => {
  for (let round = 0; round < 5; round++) {
    const refusal = await request(platform, '/auth/local', { body: 'x'.repeat(200_000) });
    expect([refusal.status, refusal.headers.get('Connection')]).toEqual([413, 'close']);
    expect((await request(platform, '/auth/local/reset', { body: {} })).status).toBe(200);
  }
});

test('a connection that asks on and on without reading is cut', async () => {
  const line = connect(Number(new URL(platform.address).port)).on('error', () => {});
  let answers = '';
  line.on('data', (piece) => (answers += piece));
  line.write('GET / HTTP/1.1\r\nHost: here\r\n\r\n'.repeat(1000));
  // Nothing here ends the line, so this resolves only when the platform does; otherwise the test
  // times out.
  await new Promise((resolve) => line.once('close', resolve));
  // Splitting gives one piece more than there are status lines, so at most 8 of the 1000 requests
  // were answered.
  expect(answers.split('HTTP/1.1').length).toBeLessThan(10);
});

test('no address takes the connections of all others', async ({ onTestFinished }) => {
  const server = createServer((_, response) => response.end('served'));
  onTestFinished(() => void server.closeAllConnections());
  shareConnections(server, 2, { proxy: '127.0.0.9' });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  const dial = (localAddress: string) => {
    const line = connect({ port, host: '127.0.0.1', localAddress }).on('error', () => {});
    line.write('GET / HTTP/1.1\r\nHost: here\r\n\r\n');
    // The first event decides, as a promise settles once: data means served, a close before any
    // data means refused. A served line stays open and goes on filling its place.
    const isServed = new Promise<boolean>((resolve) => {
      line.once('data', () => resolve(true)).once('close', () => resolve(false));
    });
    return { line, isServed };
  };
  const lines = [
    '127.0.0.1',
    '127.0.0.1',
    '127.0.0.1',
    '127.0.0.2',
    '127.0.0.9',
    '127.0.0.9',
    '127.0.0.9',
  ].map(dial);
  const served = await Promise.all(lines.map(({ isServed }) => isServed));
  expect(served).toEqual([true, true, false, true, true, true, true]);
  lines[0]!.line.destroy();
  await vi.waitFor(async () => expect(await dial('127.0.0.1').isServed).toBe(true));
});

test('what one stranger sends without an end leaves room for others', async ({ onTestFinished }) => {
  const begin = (caller: string) => {
    // Announces 20 MiB and sends none of it. `100 Continue` doesn't raise a `response` event, so
    // an upload that is let in stays pending while its body is awaited, and `Promise.any` below
    // finds the first one refused.
    const headers = { ...from(caller), Expect: '100-continue', 'Content-Length': 20 * 1024 * 1024 };
    const sending = open(`${platform.address}/api/snapshots`, { method: 'POST', headers }).on(
      'error',
      () => {},
    );
    onTestFinished(() => void sending.destroy());
    sending.flushHeaders();
    return once(sending, 'response').then(([{ statusCode }]) => statusCode as number);
  };
  const refused = await Promise.any(times(6, () => begin('10.0.0.1')));
  expect(refused).toBe(429);
  const headers = from('10.0.0.2');
  const body = 'x'.repeat(1024 * 1024);
  // 400 instead of 429 means that the body was judged by its content and not turned away for lack
  // of room.
  expect((await request(platform, '/api/snapshots', { body, headers })).status).toBe(400);
});

test('a flood of media lines keeps nobody else from a call', async () => {
  const dial = (caller: string) => {
    const line = new WebSocket(`${platform.address}/sip`, 'sip', { headers: from(caller) });
    return line.on('error', () => {});
  };
  const flood = times(600, () => dial('10.0.0.1'));
  // `once` fulfils when it is asked for `error` itself, so this gives the first refused line.
  const [refusal] = await Promise.any(flood.map((line) => once(line, 'error')));
  expect(String(refusal)).toContain('429');
  await once(dial('10.0.0.2'), 'open');
  for (const line of flood) line.terminate();
});

test('a line that carried many clients keeps nothing of them', async ({ onTestFinished }) => {
  // Node warns when an emitter has more than ten listeners for one event. Fifteen clients over one
  // line pass that number if each leaves just one listener behind.
  const warn = vi.spyOn(process, 'emitWarning');
  onTestFinished(() => warn.mockRestore());
  const { socket, next } = await connectClient(platform);
  for (let round = 0; round < 15; round++) {
    await next('client:config');
    // Leaves and enters again, with the line open.
    socket.io.engine.write('1').write('0');
  }
  expect(warn).not.toHaveBeenCalled();
});

test('a service number that nobody asks for again is forgotten', async () => {
  const [stranger, customer] = await Promise.all([connectClient(platform), connectClient(platform)]);
  await customer.serviceInformation();
  // Only `Date` is faked, so network and timers go on. Both numbers are about equally old; the
  // customer's is kept because it was asked for a second time before the day passed.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + DAY });
  expect((await customer.serviceInformation()).serviceId).toBe(customer.serviceId);
  expect((await stranger.serviceInformation()).serviceId).not.toBe(stranger.serviceId);
});

test("only the latest problem reports are kept, and a user's whatever strangers send", async () => {
  const token = await signIn(platform, 'technician');
  await request(platform, '/api/problemreports', { token, body: { comments: 'real' } });
  for (let count = 0; count < 52; count++) {
    await request(platform, '/api/problemreports', {
      body: { comments: String(count) },
      headers: from(`10.0.0.${count}`),
    });
  }
  const { data } = await request(platform, '/api/problemreports', { token: await signIn(platform, 'admin') });
  const kept = (data as { comments: string }[]).map(({ comments }) => comments);
  // Newest first: 51 down to 2. The strangers' reports 0 and 1 have been dropped, while `real`,
  // older than both, is still there.
  expect(kept.slice(0, 51)).toEqual([...times(50, (count) => String(51 - count)), 'real']);
});

test("one person's problem reports push out nobody else's", async () => {
  const report = (token: string, comments: string) =>
    request(platform, '/api/problemreports', { token, body: { comments } });
  await report(await signIn(platform, 'technician'), 'real');
  const token = await signIn(platform, 'expert');
  for (let count = 0; count < 52; count++) await report(token, String(count));
  const { data } = await request(platform, '/api/problemreports', { token: await signIn(platform, 'admin') });
  const kept = (data as { comments: string }[]).map(({ comments }) => comments);
  expect(kept).toContain('real');
  expect(kept[0]).toBe('51');
});

test("a stranger's long report loses the oldest lines of its log", async () => {
  const lines = times(2000, (count) => `${count} ${'x'.repeat(100)}`);
  await request(platform, '/api/problemreports', { body: { comments: 'no picture', jsLog: lines } });
  const { data } = await request(platform, '/api/problemreports', { token: await signIn(platform, 'admin') });
  const [report] = data as { comments: string; jsLog: string[] }[];
  expect(report).toMatchObject({ comments: 'no picture' });
  expect(report!.jsLog.at(-1)).toBe(lines.at(-1));
  expect(JSON.stringify(report).length).toBeLessThan(70_000);
});

test('an upgrade that nobody serves is refused, and its connection ends', async () => {
  const { hostname, port } = new URL(platform.address);
  const paths = ['/socket.io-clientX', '/socket.io-client', '/socket.io-client?a/', '/sipX', '//', '*'];
  const answers = paths.flatMap((path) =>
    times(20, async () => {
      const socket = connect({ host: hostname, port: Number(port) });
      socket.write(`GET ${path} HTTP/1.1\r\nHost: a\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n`);
      const chunks: Buffer[] = [];
      socket.on('data', (chunk) => chunks.push(chunk));
      await once(socket, 'close');
      // `HTTP/1.1 404` has 12 characters. A line closed without an answer would give an empty
      // string and so a second entry in the set.
      return String(Buffer.concat(chunks)).slice(0, 12);
    }),
  );
  expect(new Set(await Promise.all(answers))).toEqual(new Set(['HTTP/1.1 404']));
});

test('a client is told once to start anew, however often it is refused', async () => {
  const client = await connectClient(platform);
  times(100, () => client.emit('connection:registerConnection', { serviceId: 'unknown' }));
  await client.register();
  expect(client.heard.filter(({ event }) => event === 'connection:refreshServiceInformation')).toHaveLength(
    1,
  );
});

test.each<[string, (client: TestClient) => void]>([
  [
    'sends a message of countless values',
    (client) => client.emit('development:log', { body: times(60_000, () => 0) }),
  ],
  [
    'makes the platform send far more than a speed test needs',
    (client) =>
      times(20, () => {
        client.emit('>SPU', { data: 1024 * 1024 });
        client.emit('>SPE');
      }),
  ],
])('a client that %s loses its line', async (_, flood) => {
  const client = await connectClient(platform);
  const isCut = new Promise((resolve) => client.socket.once('disconnect', resolve));
  flood(client);
  // The connection itself was closed; a goodbye sent by the server would read `io server
  // disconnect`.
  expect(await isCut).toBe('transport close');
});

test('a flooding line is read slowly, while colleagues do their speed tests', async () => {
  const [flooder, ...colleagues] = await Promise.all(times(6, () => connectClient(platform)));
  times(30_000, () => flooder!.emit('>SPB', { data: '' }));
  // Queued behind 30,000 messages on the same line: a pong before the colleagues finish would mean
  // that the flood was read at full speed.
  flooder!.emit('connection:ping');

  async function speedTest(client: TestClient) {
    // Twelve rounds, each size three times: 3 × (10 + 32 + 64 + 128) = 702 kilobytes, with one
    // `<SPB` expected back for each.
    for (const kilobytes of [10, 32, 64, 128].flatMap((size) => [size, size, size])) {
      client.emit('>SPU', { data: kilobytes * 1024 });
      times(kilobytes, () => client.emit('>SPB', { data: 'B'.repeat(1023) }));
      client.emit('>SPE');
      await client.next('<SPE');
    }
    return client.heard.filter(({ event }) => event === '<SPB').length;
  }
  expect(await Promise.all(colleagues.map(speedTest))).toEqual(times(5, () => 702));
  expect(flooder!.heard.map(({ event }) => event)).not.toContain('connection:pong');
});

test('after the speed tests of a crowd, a line is read again as soon as the crowd has passed', async () => {
  // The faked clock stands still, so the 4 × 900 KiB fall in one moment, however long the
  // transfers take. Time passes only with the step of 1000 ms below, after which the last client's
  // ping must be answered.
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'clearTimeout'] });
  const people = await Promise.all(times(4, () => connectClient(platform)));
  for (const client of people) {
    client.emit('>SPU', { data: 900 * 1024 });
    client.emit('>SPE');
    await client.next('<SPE');
  }
  const last = people.at(-1)!;
  last.emit('connection:ping');
  vi.advanceTimersByTime(1000);
  await last.next('connection:pong');
});
