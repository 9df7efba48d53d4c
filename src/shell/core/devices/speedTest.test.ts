import { beforeEach, expect, test, vi, type Mock } from 'vitest';

import { events } from '../../../shared/events.ts';
import type { Ringing } from '../call/signalling.ts';
import { settle } from '../fakes.ts';
import { stages, verdict } from './quality.ts';
import { createQOSProvider } from './speedTest.ts';

test.each([
  [0, 34.9, 'GPRS'],
  [0, 35, 'EDGE'],
  [0, 250, null],
  [1, 10, 'UMTS'],
  [1, 800, null],
  [2, 1499, 'HSDPA'],
  [2, 1500, null],
  [3, 99_999, 'LTE'],
])('stage %i at %d kbit/s ends with %s', (stage, upstream, expected) => {
  expect(verdict(stages[stage]!, upstream)).toBe(expected);
});

/**
 * A server whose uploads take as long as `rate` (kbit/s) needs, from the seventh on as `later` needs; `loses` names the
 * probe that the line drops, after `lossTime`.
 */
function setUp({ rate = 0, later = 0, loses = -1, lossTime = 0, iOSApp = false } = {}) {
  const server = events<any>();
  const application = events<any>();
  let bytes = 0;
  let probes = 0;
  const answers: Record<string, (payload?: any) => void> = {
    'connection:ping': () => server.send('connection:pong'),
    '>SPU': (size: number) => {
      bytes = size;
    },
    '>SPE': () => {
      const lose = () => application.send('disconnect');
      if (probes++ === loses) return lossTime ? void setTimeout(lose, lossTime) : lose();
      server.send('>SPD', (8 * bytes * 1000) / 1024 / (later && probes > 6 ? later : rate));
      server.send('<SPU');
      server.send('<SPE');
    },
  };
  const emit = (name: string, payload?: unknown) => queueMicrotask(() => answers[name]?.(payload));
  const socket = { connected: true, on: server.on, emit, emitUncompressed: vi.fn(emit) };
  const call: { phase: Ringing['phase']; callID: string; isJoined: boolean } = {
    phase: 'idle',
    callID: '',
    isJoined: false,
  };
  const provider = createQOSProvider({
    socket,
    callControl: { ringing: { get: () => call as Ringing, watch: vi.fn() }, getCallID: () => call.callID },
    sessionControl: { live: { get: () => call } },
    platform: { iOSApp },
    app: { config: {}, onEvent: application.on },
  });
  return { provider, socket, application, server, call };
}

/** In KiB. */
const loadsOf = (emit: Mock<(name: string, payload?: unknown) => void>) =>
  emit.mock.calls.flatMap(([name, bytes]) => (name === '>SPU' ? Number(bytes) / 1024 : []));

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  return () => vi.useRealTimers();
});

test.each([
  [20, 'GPRS'],
  [500, 'UMTS'],
  [1000, 'HSDPA'],
  [50_000, 'LTE'],
])('a line of %i kbit/s is measured as %s', async (rate, expected) => {
  const { provider } = setUp({ rate });
  expect(await provider.performFullSpeedTest()).toBe(expected);
  expect(provider.getConnectionType()).toBe(expected);
});

test.each([
  [false, 33],
  [true, 1],
])('the load goes out uncompressed; in the iOS app (%s) a chunk a turn', async (iOSApp, atOnce) => {
  const { provider, socket } = setUp({ rate: 20, iOSApp });
  const result = provider.performFullSpeedTest();
  await settle();
  expect(socket.emitUncompressed).toHaveBeenCalledTimes(atOnce);
  await vi.runAllTimersAsync();
  expect([await result, socket.emitUncompressed.mock.calls.length]).toEqual(['GPRS', 33]);
});

test('a probe that the line dropped is sent again', async () => {
  const { provider } = setUp({ rate: 500, loses: 1 });
  const result = provider.performFullSpeedTest();
  await vi.advanceTimersByTimeAsync(1000);
  expect(await result).toBe('UMTS');
});

test('a lost line only delays the test, which greets the next one with a ping and goes on where it was', async () => {
  const { provider, socket, server, application } = setUp({ rate: 500, loses: 4 });
  const emit = vi.spyOn(socket, 'emit');
  socket.connected = false;
  const result = provider.performFullSpeedTest();
  await vi.advanceTimersByTimeAsync(120_000);
  application.send('disconnect');
  await settle();
  expect([provider.progress.get().phase, emit.mock.calls]).toEqual(['running', []]);

  socket.connected = true;
  server.send('connect');
  expect(await result).toBe('UMTS');
  const count = (wanted: string) => emit.mock.calls.filter(([name]) => name === wanted).length;
  expect([count('connection:ping'), count('>SPU')]).toEqual([11, 7]);
});

test('no load goes out while a call begins; afterwards the smallest shows what the line is like by then', async () => {
  const { provider, socket, call } = setUp({ rate: 1000 });
  const emit = vi.spyOn(socket, 'emit');
  provider.progress.watch(() => {
    if (provider.progress.get().probing === 'UMTS' && !call.callID) call.phase = 'calling';
  });
  const result = provider.performFullSpeedTest();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(loadsOf(emit)).toEqual([10, 10, 10, 32]);
  Object.assign(call, { phase: 'idle', callID: 'c1' });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(loadsOf(emit)).toHaveLength(4);
  call.isJoined = true;
  await vi.advanceTimersByTimeAsync(1000);
  expect([await result, loadsOf(emit).slice(4)]).toEqual(['HSDPA', [10, 10, 10, 32, 32, 32, 64, 64, 64]]);
});

test.each([
  ['is told by the one load that took too long', { later: 85 }, 'EDGE', [64]],
  ['is measured from the smallest load when one broke it', { loses: 6, lossTime: 6000 }, 'HSDPA', [64, 10]],
])('a line that has grown worse %s', async (_, trouble, expected, loads) => {
  const { provider, socket } = setUp({ rate: 1000, ...trouble });
  const emit = vi.spyOn(socket, 'emit');
  const result = provider.performFullSpeedTest();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await result).toBe(expected);
  expect(loadsOf(emit).slice(6, 8)).toEqual(loads);
});

test('what a repeated test finds takes the place of the class that was chosen', async () => {
  const { provider } = setUp({ rate: 500 });
  await provider.performFullSpeedTest();
  provider.setConnectionType('BEST');
  const result = provider.performFullSpeedTest();
  expect(provider.getConnectionType()).toBe('');
  await result;
  expect(provider.getConnectionType()).toBe('UMTS');
});

test('a line that comes back better has a better picture after the test, unless a sleeping phone cuts it off', async () => {
  const { provider, socket, application } = setUp({ rate: 500, later: 50_000 });
  await provider.performFullSpeedTest();
  application.send('reconnect');
  expect(provider.getConnectionType()).toBe('UMTS');
  socket.connected = false;
  await vi.advanceTimersByTimeAsync(300_000);
  expect(provider.getConnectionType()).toBe('UMTS');

  socket.connected = true;
  application.send('reconnect');
  await vi.advanceTimersByTimeAsync(1000);
  expect(provider.getConnectionType()).toBe('LTE');
});

test('the test gives up after ten looks for a line that is gone before a load, and after 5 minutes in any case', async () => {
  const { provider, socket } = setUp();
  provider.progress.watch(() => {
    if (provider.progress.get().probing === 'Latency') socket.connected = false;
  });
  const withoutLoad = provider.performFullSpeedTest();
  await vi.advanceTimersByTimeAsync(9000);
  expect([await withoutLoad, provider.progress.get().phase]).toEqual(['EDGE', 'timeout']);

  void provider.performFullSpeedTest();
  await vi.advanceTimersByTimeAsync(299_999);
  expect(provider.progress.get().phase).toBe('running');
  await vi.advanceTimersByTimeAsync(1);
  expect(provider.progress.get().phase).toBe('timeout');
});

test('a silent server ends the test after 30 s, as a time-out', async () => {
  const { provider, socket } = setUp();
  socket.emit = () => {};
  void provider.performFullSpeedTest();
  await vi.advanceTimersByTimeAsync(30_000);
  expect([provider.progress.get().phase, provider.getConnectionType()]).toEqual(['timeout', 'EDGE']);
});

test("the server's table replaces single classes, and only known ones can be set", () => {
  const { provider, application } = setUp();
  const best = { fps: 30, width: 1920, height: 1080, bitrate: 8000, audio: true };
  application.send('config', { av: { qualitySettings: { BEST: best } } });
  expect(provider.qualitySettings).toMatchObject({ BEST: best, LTE: { fps: 25 } });
  expect(() => provider.setConnectionType('')).toThrow('connectionType not valid');
});
