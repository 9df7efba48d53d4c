import { afterEach, expect, it, vi } from 'vitest';

import { NativeSipSocket, type NativeSocketPlugin } from './nativeSipSocket.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

function connecting() {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  const plugin = { wsConnect: vi.fn<NativeSocketPlugin['wsConnect']>(), wsSend: vi.fn(), wsClose: vi.fn() };
  vi.stubGlobal('CordovaWebsocketPlugin', plugin);
  const heard = { onconnect: vi.fn(), ondisconnect: vi.fn(), ondata: vi.fn() };
  const socket = Object.assign(new NativeSipSocket('wss://media/sip'), heard);
  socket.connect();
  const [options, tell, done, failed] = plugin.wsConnect.mock.calls[0]!;
  return { plugin, socket, options, tell, done, failed };
}

it.each([
  ['wss://media:7443', 'sip:media:7443;transport=ws', 'WSS'],
  ['ws://media/sip', 'sip:media;transport=ws', 'WS'],
])('names itself after %s', (url, sip_uri, via_transport) => {
  expect(new NativeSipSocket(url)).toMatchObject({ url, sip_uri, via_transport });
});

it('refuses another scheme', () => {
  expect(() => new NativeSipSocket('https://media')).toThrow('invalid WebSocket scheme');
});

it('connects once, checks the certificate, and hears only its own socket', () => {
  const { plugin, socket, options, tell, done } = connecting();
  socket.connect();
  expect(plugin.wsConnect).toHaveBeenCalledOnce();
  expect(options).toEqual({ url: 'wss://media/sip', timeout: 30_000, pingInterval: 10_000 });
  tell({ webSocketId: 'a', callbackMethod: 'onMessage', message: 'too early' });
  expect(socket.send('too early')).toBe(false);

  done({ webSocketId: 'a' });
  tell({ webSocketId: 'b', callbackMethod: 'onMessage', message: 'foreign' });
  tell({ webSocketId: 'a', callbackMethod: 'onMessage', message: 'SIP/2.0' });
  expect(socket.ondata.mock.calls).toEqual([['SIP/2.0']]);
  expect(socket.send('REGISTER')).toBe(true);
  expect(plugin.wsSend.mock.calls).toEqual([['a', 'REGISTER']]);
});

it.each([
  ['onClose', true],
  ['didFAILWithError', true],
  ['onPong', false],
])('takes the event %s for the end: %s', (callbackMethod, isEnd) => {
  const { socket, tell, done } = connecting();
  done({ webSocketId: 'a' });
  tell({ webSocketId: 'a', callbackMethod });
  expect([socket.ondisconnect.mock.calls.length, socket.send('OPTIONS')]).toEqual([Number(isEnd), !isEnd]);
});

it('can try again after a failure', () => {
  const { plugin, socket, failed } = connecting();
  failed({ code: 1006 });
  expect(socket.ondisconnect).toHaveBeenCalledOnce();
  socket.connect();
  expect(plugin.wsConnect).toHaveBeenCalledTimes(2);
});

it('closes a socket that opens after it was given up', () => {
  const { plugin, socket, done } = connecting();
  socket.disconnect();
  done({ webSocketId: 'a' });
  expect(plugin.wsClose).toHaveBeenCalledWith('a', 1000, 'OK');
  expect(socket.onconnect).not.toHaveBeenCalled();
});
