import { once } from 'node:events';
import type { Socket } from 'node:net';

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';

import { SOCKET_PATH } from '../../../src/protocol/connection.ts';
import { connectClient, signIn, startPlatform, startSession, type TestPlatform } from '../../testing.ts';

vi.setConfig({ testTimeout: 20_000 });

let platform: TestPlatform;
beforeEach(async () => {
  platform = await startPlatform();
});
afterEach(() => platform.close());

test('a device that is merely back on line leaves its person at the one that they took since', async () => {
  const come = async (name: string) => connectClient(platform, { token: await signIn(platform, name) });
  const [laptop, colleague] = [await come('expert'), await come('technician')];
  laptop.socket.disconnect();
  const phone = await come('expert');
  const { serviceId } = laptop;
  const comeBack = () => {
    laptop.socket.connect();
    laptop.emit('connection:reRegisterConnection', { serviceId, isReturning: true });
  };
  comeBack();
  await laptop.next('connection:otherInstanceLoggedIn');
  await phone.register('connection:reRegisterConnection');
  expect(phone.heard.map(({ event }) => event)).not.toContain('connection:otherInstanceLoggedIn');

  await colleague.next('connection:userDisconnected');
  phone.socket.disconnect();
  await colleague.next('connection:userDisconnected');
  comeBack();
  await laptop.next('connection:registered');
});

test('a password that somebody has read out is that of the device until another person uses it, guest or not', async () => {
  const tara = await signIn(platform, 'technician');
  const cora = await signIn(platform, 'company');
  const { serviceId, serviceToken, socket, next } = await connectClient(platform, { token: tara });
  const passwords: unknown[] = [];
  for (const token of [tara, '', '', cora, tara]) {
    socket.emit('connection:reRegisterConnection', { serviceId, serviceToken, token });
    passwords.push((await next('connection:registered')).password);
  }
  const [taras, guests, stillGuests, coras, tarasNext] = passwords;
  expect(stillGuests).toBe(guests);
  expect(new Set([taras, guests, coras, tarasNext]).size).toBe(4);
});

const LARGE = 'x'.repeat(200_000);

test.each([
  ['a large first packet', `40{"token":"${LARGE}"}`],
  ['a large message', `42["connection:ping","${LARGE}"]`],
  ['something binary', Buffer.from('x')],
])('a stranger loses the line with %s', async (_, packet) => {
  const line = new WebSocket(`${platform.address}${SOCKET_PATH}/?EIO=4&transport=websocket`);
  line.once('open', () => line.send(packet));
  await once(line, 'close');
});

/** A further line of somebody who was let in, as of a page that rests in another tab. */
async function openLine(serviceToken: string) {
  const line = new WebSocket(`${platform.address}${SOCKET_PATH}/?EIO=4&transport=websocket`);
  line.on('error', () => {});
  await once(line, 'message');
  line.send(`40${JSON.stringify({ serviceToken })}`);
  await once(line, 'message');
  return line;
}

test('whoever was let in keeps a few large messages unfinished, not a crowd of them', async () => {
  const { customer, callID } = await startSession(platform);
  const open = new Set<WebSocket>();
  for (let count = 0; count < 12; count++) {
    const line = await openLine(customer.serviceToken);
    open.add(line);
    line.once('close', () => open.delete(line));
    const head = Buffer.from([0x81, 0xff, 0, 0, 0, 0, 0, 0x90, 0, 0, 0, 0, 0, 0]);
    (Reflect.get(line, '_socket') as Socket).write(Buffer.concat([head, Buffer.from(LARGE)]));
  }
  await expect.poll(() => open.size).toBe(4);
  customer.emit('callControl:callInformation', { callID });
  await customer.next('callControl:callInformation');
});

test('a guest in a call says as much as is needed, and first what the lost line held back', async () => {
  const { expert, customer, callID } = await startSession(platform);
  const draw = async (shape: string) => {
    const stroke = { callID, method: 'MESSAGE', module: 'whiteboard', body: { shape } } as const;
    customer.emit('callControl:callMessage', stroke);
    expect((await expert.next('callControl:callMessage')).body).toEqual({ shape });
  };
  await draw(`first ${LARGE}`);
  const { serviceToken, socket } = customer;
  socket.auth = { serviceToken };
  socket.disconnect().connect();
  await draw(`second ${LARGE}`);
  await customer.register('connection:reRegisterConnection');
  const resting = await Promise.all(Array.from({ length: 6 }, () => openLine(serviceToken)));
  await draw(`third ${LARGE}`);
  for (const line of resting) line.close();
});
