import { setMaxListeners } from 'node:events';
import { setTimeout as pause } from 'node:timers/promises';

import { WebSocket } from 'ws';

import { restOf, signIn } from '../../platform/testing.ts';
import { SOCKET_PATH } from '../../src/protocol/connection.ts';
import { benchmark, print } from '../figures.ts';

const WATCHED_FOR = 3000;

const COSTLY_DRAWING = `<svg xmlns="http://www.w3.org/2000/svg" width="4000" height="4000"><filter id="f">
${'<feTurbulence baseFrequency="0.9" numOctaves="9"/><feMorphology radius="40"/>'.repeat(8)}
</filter><rect width="4000" height="4000" filter="url(#f)"/></svg>`;

benchmark(import.meta.url, async (platform) => {
  const { address } = platform;
  const { serviceToken } = await restOf(platform)('GET /api/connection', { query: { version: '' } });
  const token = await signIn(platform, 'technician');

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

  const upload = new FormData();
  upload.append('file', new Blob([COSTLY_DRAWING], { type: 'image/png' }), 'photo.png');
  const report = (entry: unknown, length: number) =>
    JSON.stringify({ more: Array.from({ length }, () => entry) });

  const floods: Record<string, (signal: AbortSignal) => void> = {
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
  };

  for (const [name, flood] of Object.entries(floods)) {
    const life = new AbortController();
    setMaxListeners(0, life.signal);
    flood(life.signal);
    let slowest = 0;
    for (const end = Date.now() + WATCHED_FOR; Date.now() < end;) {
      const start = Date.now();
      await signIn(platform, 'expert');
      slowest = Math.max(slowest, Date.now() - start);
    }
    life.abort();
    print(`The slowest sign-in during ${name}`, slowest, 'ms');
    await platform.kill();
    await platform.restart();
  }
});
