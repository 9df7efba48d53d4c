import { once } from 'node:events';
import { type AddressInfo, createServer, type Socket as Line } from 'node:net';

import { Server } from 'socket.io';
import { expect, onTestFinished, test, vi } from 'vitest';

import { SOCKET_PATH } from '../../../protocol/connection.ts';
import { settle } from '../fakes.ts';
import { createSocket, type Socket } from './socket.ts';

test('every message carries the sign-in of its moment, and none is lost before the library is there', async () => {
  const sent: unknown[] = [];
  const client = { emit: (event: string, payload: unknown) => sent.push([event, payload]) };
  const data = { credentials: { hostname: 'https://help.example' }, token: 'mine', serviceToken: 'ours' };
  const storage = { data, socket: { transports: ['websocket'] } };
  const socket = createSocket({ storage: storage as any }, async () => client as any);

  const record = { callID: '1', token: 'old' };
  socket.emit('callControl:callInformation', record);
  await settle();
  data.token = '';
  socket.emit('>SPU', 5);
  socket.emit('>SPE');
  expect(sent).toEqual([
    ['callControl:callInformation', { callID: '1', token: 'mine', serviceToken: 'ours' }],
    ['>SPU', { data: 5, token: '', serviceToken: 'ours' }],
    ['>SPE', { token: '', serviceToken: 'ours' }],
  ]);
  expect(record.token).toBe('old');
});

test('a line on which something arrives is alive, however late its pings are', async () => {
  const server = new Server({ path: SOCKET_PATH, pingInterval: 100, pingTimeout: 100 });
  server.listen(0);
  onTestFinished(() => server.close());
  server.engine.on('connection', (line: { pingIntervalTimer: NodeJS.Timeout }) =>
    clearTimeout(line.pingIntervalTimer),
  );
  server.on('connection', (client) => {
    const timer = setInterval(() => client.emit('connection:pong'), 50);
    client.on('disconnect', () => clearInterval(timer));
  });
  const hostname = `http://127.0.0.1:${(server.httpServer.address() as AddressInfo).port}`;
  const data = { credentials: { hostname }, token: '', serviceToken: '' };
  const socket = createSocket({ storage: { data, socket: { transports: ['websocket'] } } as any });
  onTestFinished(() => socket.disconnect());
  const heard = vi.fn();
  socket.on('connection:pong', heard);
  socket.on('disconnect', (reason) => heard(reason));
  await expect.poll(() => heard.mock.calls.length, { timeout: 10_000 }).toBeGreaterThan(12);
  expect(heard.mock.calls.flat()).toEqual([]);
});

test.each<[string, (socket: Socket, network: EventTarget) => unknown, next: boolean]>([
  ['takes too long', () => vi.advanceTimersByTimeAsync(10_000), false],
  ['is given up', (socket) => socket.disconnect(), false],
  ['began before there was a network', (_, network) => network.dispatchEvent(new Event('online')), true],
])('an attempt that %s is ended: browsers let no other begin beside it', async (_, happen, isFollowed) => {
  const network = new EventTarget();
  vi.stubGlobal('addEventListener', network.addEventListener.bind(network));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const server = createServer().listen(0);
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
    server.close();
  });
  const asked = once(server, 'connection');
  const hostname = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const data = { credentials: { hostname }, token: '', serviceToken: '' };
  const socket = createSocket({ storage: { data, socket: { transports: ['websocket'] } } as any });
  onTestFinished(() => socket.disconnect());
  await vi.advanceTimersByTimeAsync(0);
  const [line]: Line[] = await asked;
  line!.resume();
  const next = isFollowed && once(server, 'connection');
  await happen(socket, network);
  await expect.poll(() => line!.destroyed).toBe(true);
  await next;
});
