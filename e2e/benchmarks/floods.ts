import { once, setMaxListeners } from 'node:events';
import { connect } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';

import { WebSocket } from 'ws';

import { connectSip, OFFER, request } from '../../platform/media/testing.ts';
import { connectClient, restOf, signIn } from '../../platform/testing.ts';
import { SOCKET_PATH } from '../../src/protocol/connection.ts';
import { benchmark, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { startCall } from '../roads/roads.ts';

type SipClient = Awaited<ReturnType<typeof connectSip>>;

const WATCHED_FOR = 3000;

const COSTLY_DRAWING = `<svg xmlns="http://www.w3.org/2000/svg" width="4000" height="4000"><filter id="f">
${'<feTurbulence baseFrequency="0.9" numOctaves="9"/><feMorphology radius="40"/>'.repeat(8)}
</filter><rect width="4000" height="4000" filter="url(#f)"/></svg>`;

benchmark(import.meta.url, async (platform) => {
  const { address } = platform;
  const { serviceToken } = await restOf(platform)('GET /api/connection', { query: { version: '' } });
  const token = await signIn(platform, 'technician');
  const expertToken = await signIn(platform, 'expert');

  function emit(count: number, event: string, payload: object, signal: AbortSignal) {
    const line = new WebSocket(`${address}${SOCKET_PATH}/?EIO=4&transport=websocket`);
    const message = `42${JSON.stringify([event, { ...payload, serviceToken }])}`;
    signal.addEventListener('abort', () => line.terminate());
    line.on('error', () => {});
    line.on('message', async (data: Buffer) => {
      if (String(data).startsWith('0')) line.send('40');
      if (!String(data).startsWith('40')) return;
      for (let sent = 0; sent < count && !signal.aborted; sent++) {
        line.send(message);
        // The sign-in is timed in this process.
        if (sent % 500 === 0 || message.length > 1000) await pause(0);
      }
    });
  }

  function post(count: number, path: string, body: BodyInit, signal: AbortSignal, headers = {}) {
    for (let sent = 0; sent < count; sent++) {
      fetch(`${address}${path}`, { method: 'POST', body, headers, signal }).catch(() => {});
    }
  }

  /** Somebody in a call of their own, who does this on one media line after the other. */
  async function onMediaLines(
    signal: AbortSignal,
    flood: (line: SipClient, room: number, as: string[]) => unknown,
  ) {
    const { callID, defaultInvitationID } = await restOf(platform, expertToken)('POST /api/v1/calls', {
      query: {},
      body: {
        participants: [],
        obj: true,
        callData: { title: '', description: '', tags: [], invitations: [] },
      },
    });
    const member = await connectClient(platform, { token });
    signal.addEventListener('abort', () => member.socket.disconnect());
    await member.join(callID, defaultInvitationID);
    member.emit('callControl:joinCall', { callID });
    const { fsConfig, fsRoomNumber } = await member.next('callControl:callJoined');
    const { username, password } = fsConfig;
    while (!signal.aborted) {
      const line = await connectSip(`${address}/sip`);
      line.socket.on('error', () => {});
      await line.signIn(username, password);
      await Promise.race([flood(line, Number(fsRoomNumber), [username, password]), line.dropped]);
      line.socket.terminate();
    }
  }

  function offerTypes(count: number, signal: AbortSignal) {
    const offer = OFFER.replace(/m=.*/, `m=video 9 UDP/TLS/RTP/SAVPF${' 96'.repeat(count)}`);
    return onMediaLines(signal, ({ dial }, room, as) => dial(room, { as, offer }));
  }

  async function neverRead({ socket }: SipClient, signal: AbortSignal) {
    const echoed = request('OPTIONS', 'sip:host', [`Via: ${'x'.repeat(30_000)}`]);
    socket.pause();
    while (socket.readyState === socket.OPEN && !signal.aborted) {
      socket.send(echoed);
      await pause(0);
    }
  }

  /** Sends requests for a new protocol that a WebSocket library, a proxy or nobody at all would serve. */
  async function upgradeOddly(count: number, signal: AbortSignal) {
    const paths = ['X', '', '/?transport=polling', '/?EIO=4&transport=websocket'];
    for (let sent = 0; sent < count && !signal.aborted; sent++) {
      const line = connect({ port: Number(new URL(address).port), host: '127.0.0.1', signal });
      line.on('error', () => {}).resume();
      const path = SOCKET_PATH + paths[sent % paths.length];
      line.write(`GET ${path} HTTP/1.1\r\nHost: here\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n`);
      await once(line, 'close');
    }
  }

  const upload = new FormData();
  upload.append('file', new Blob([COSTLY_DRAWING], { type: 'image/png' }), 'photo.png');
  const report = (entry: unknown, length: number) =>
    JSON.stringify({ more: Array.from({ length }, () => entry) });

  const floods: Record<string, (signal: AbortSignal) => unknown> = {
    'no flood': () => {},
    '100,000 refused registrations': (signal) => emit(100_000, 'connection:registerConnection', {}, signal),
    '50 lines of refused registrations': (signal) => {
      for (let line = 0; line < 50; line++) emit(2000, 'connection:registerConnection', {}, signal);
    },
    '100 log lines of 990 KB': (signal) =>
      emit(100, 'development:log', { body: 'x'.repeat(990_000) }, signal),
    '60 reports of 1 MB': (signal) => post(60, '/api/problemreports', report('x'.repeat(20), 43_000), signal),
    '12 reports of 330,000 lists': (signal) => post(12, '/api/problemreports', report([], 330_000), signal),
    '200 large QR codes': (signal) =>
      post(200, '/api/qrcode', JSON.stringify({ data: 'x'.repeat(1000) }), signal),
    '8 costly drawings as PNG': (signal) =>
      post(8, '/api/files', upload, signal, { Authorization: `Bearer ${token}` }),
    'offers of 15,000 types': (signal) => offerTypes(15_000, signal),
    'offers of 10,000 types, which just fit': (signal) => offerTypes(10_000, signal),
    'SIP clients that never read': (signal) => onMediaLines(signal, (line) => neverRead(line, signal)),
    'odd upgrades': (signal) => upgradeOddly(Infinity, signal),
    '1,000 pages that are never read': (signal) =>
      connect({ port: Number(new URL(address).port), host: '127.0.0.1', signal })
        .on('error', () => {})
        .write('GET /static/assets/files/sample.pdf HTTP/1.1\r\nHost: here\r\n\r\n'.repeat(1000)),
  };

  /** Does `task` again and again while a flood lasts. */
  async function during(flood: (signal: AbortSignal) => unknown, task: () => Promise<unknown>) {
    const life = new AbortController();
    setMaxListeners(0, life.signal);
    // A flood that is cut off at its end fails; one that fails before would measure nothing.
    Promise.resolve(flood(life.signal)).catch((error) => life.signal.aborted || console.error(error));
    for (const end = Date.now() + WATCHED_FOR; Date.now() < end;) await task();
    life.abort();
  }

  for (const [name, flood] of Object.entries(floods)) {
    let slowest = 0;
    await during(flood, async () => {
      const start = Date.now();
      await signIn(platform, 'expert');
      slowest = Math.max(slowest, Date.now() - start);
    });
    print(`The slowest sign-in during ${name}`, slowest, 'ms');
    await platform.kill();
    await platform.restart();
  }

  const before = platform.handles();
  const { signal } = new AbortController();
  setMaxListeners(0, signal);
  await Promise.all(Array.from({ length: 12 }, () => upgradeOddly(1000, signal)));
  print('Handles that 12,000 odd upgrades leave open', platform.handles() - before, '');

  const [customer, expert] = await Promise.all([person(address), person(address)]);
  await startCall(customer, expert);
  // The browser does the timing: this process is busy with the flood.
  const standstill = async () => (await expert.mediaSoFar()).standstill;
  for (const [name, flood] of Object.entries(floods)) {
    const before = await standstill();
    await during(flood, expert.seesMovingPicture);
    print(`A call's picture stood still during ${name}`, (await standstill()) - before, 'ms');
  }
  await Promise.all([customer.leave(), expert.leave()]);
});
