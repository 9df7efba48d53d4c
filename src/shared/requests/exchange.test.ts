import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { SocketEvents } from '../../protocol/contract.ts';
import { events } from '../events.ts';
import { giveUpQuestions, outliveDeadConnections } from './deadConnections.ts';
import { exchange } from './exchange.ts';
import { changes } from './openRequests.ts';

let line: ReadableStreamDefaultController<Uint8Array> | undefined;
/** A server that answers once the test says so, and whose answer comes piece by piece. */
let begin: (status: number) => void;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('document', { querySelectorAll: () => [], fonts: [] });
  vi.stubGlobal('fetch', (_: string, { signal }: { signal: AbortSignal }) => {
    const body = new ReadableStream<Uint8Array>({ start: (controller) => void (line = controller) });
    return new Promise((resolve, reject) => {
      begin = (status) => resolve(new Response(body, { status }));
      signal.addEventListener('abort', () => {
        reject(signal.reason);
        line?.error(signal.reason);
      });
    });
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function ask(options = {}, body?: string | Blob | FormData, method = 'POST') {
  const ended = vi.fn();
  const request = { method, headers: new Headers(), body };
  exchange('/list', request, options).then(({ status, data }) => ended(status, data), ended);
  return ended;
}
const say = (text: string) => line!.enqueue(new TextEncoder().encode(text));

test('an answer may take as long as it moves, and is lost when it stands still', async () => {
  const onProgress = vi.fn<(loaded: number) => void>();
  const whole = ask({ onProgress });
  await vi.advanceTimersByTimeAsync(14_000);
  begin(200);
  for (const piece of ['[1', ',2', ',3]']) {
    await vi.advanceTimersByTimeAsync(14_000);
    say(piece);
  }
  line!.close();
  await vi.advanceTimersByTimeAsync(0);
  expect(whole).toHaveBeenCalledWith(200, [1, 2, 3]);
  expect(onProgress.mock.calls.map(([loaded]) => loaded)).toEqual([0, 2, 4, 7]);

  const half = ask();
  begin(200);
  say('[1');
  await vi.advanceTimersByTimeAsync(14_000);
  expect(half).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(half).toHaveBeenCalledWith('The server did not answer in time.');
});

const form = new FormData();
form.append('picture', new Blob([new Uint8Array(1_600_000)]));

test.each([
  ['nothing', undefined, 15],
  ['a text', 'x'.repeat(1_600_000), 115],
  ['a form', form, 115],
])('a silent server has time to get %s', async (_, body, seconds) => {
  const ended = ask({}, body);
  await vi.advanceTimersByTimeAsync((seconds - 1) * 1000);
  expect(ended).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2000);
  expect(ended).toHaveBeenCalledOnce();
});

test.each([
  ['a refusal', 409, [409, '']],
  ['an agreement', 200, ['cut']],
])('of %s whose words are cut off stays what is known', async (_, status, expected) => {
  const ended = ask();
  begin(status);
  say('{"a":');
  await vi.advanceTimersByTimeAsync(0);
  line!.error('cut');
  await vi.advanceTimersByTimeAsync(0);
  expect(ended).toHaveBeenCalledWith(...expected);
});

test.each([
  ['DELETE', 404, 204],
  ['DELETE', 409, 409],
  ['GET', 404, 404],
])('%s answered with %i counts as %i: what is gone was deleted', async (method, status, expected) => {
  const ended = ask({}, undefined, method);
  begin(status);
  line!.close();
  await vi.advanceTimersByTimeAsync(0);
  expect(ended.mock.lastCall?.[0]).toBe(expected);
});

test('who asked can end it at once, also while the answer comes', async () => {
  const life = new AbortController();
  const ended = ask({ signal: life.signal });
  begin(409);
  say('{');
  await vi.advanceTimersByTimeAsync(0);
  life.abort('left');
  await vi.advanceTimersByTimeAsync(0);
  expect(ended).toHaveBeenCalledWith('left');
});

test.each([
  ['a question that hangs is asked anew, and once more where that meets a dead connection', 'GET', false, 3],
  ['a change is not made twice', 'PUT', false, 1],
  ['an answer that is on its way goes on', 'GET', true, 1],
])('when a lost line is back, %s', async (_, method, isComing, times) => {
  vi.stubGlobal('navigator', {});
  const socket = events<SocketEvents>();
  outliveDeadConnections(socket);
  const fetches = vi.spyOn(globalThis, 'fetch');
  const ended = ask({}, undefined, method);
  if (isComing) begin(200);
  socket.send('connect');
  await vi.advanceTimersByTimeAsync(5000);
  expect(fetches).toHaveBeenCalledTimes(1);

  socket.send('disconnect', 'ping timeout');
  socket.send('connect');
  await vi.advanceTimersByTimeAsync(5000);
  expect(fetches).toHaveBeenCalledTimes(times);
  if (!isComing) begin(200);
  line!.close();
  await vi.advanceTimersByTimeAsync(0);
  expect(ended.mock.lastCall?.[0]).toBe(200);
});

test('a question that was on its way when the device fell asleep is asked anew, and a change is not', async () => {
  const fetches = vi.spyOn(globalThis, 'fetch');
  const changed = ask({}, undefined, 'PUT');
  const listed = ask({}, undefined, 'GET');
  vi.setSystemTime(Date.now() + 60_000);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(changed).toHaveBeenCalledWith('The server did not answer in time.');
  expect(fetches.mock.calls.map(([, request]) => request?.method)).toEqual(['PUT', 'GET', 'GET']);
  begin(200);
  line!.close();
  await vi.advanceTimersByTimeAsync(0);
  expect(listed.mock.lastCall?.[0]).toBe(200);
});

test.each([
  [200, 'A page came instead of an answer.'],
  [502, 502],
])('a page that somebody else answers with, and the status %i, is no answer', async (status, end) => {
  const ended = ask();
  begin(status);
  say('<html>Please sign in</html>');
  line!.close();
  await vi.advanceTimersByTimeAsync(0);
  expect(String(ended.mock.lastCall?.[0])).toContain(String(end));
});

test('before all requests are ended questions are given up, half-heard ones too, and asked anew after it', async () => {
  const fetches = vi.spyOn(globalThis, 'fetch');
  const ended = ask({}, undefined, 'GET');
  begin(200);
  say('[1');
  await vi.advanceTimersByTimeAsync(0);
  giveUpQuestions();
  expect(fetches).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(0);
  begin(200);
  say('[2]');
  line!.close();
  await vi.advanceTimersByTimeAsync(0);
  expect(ended).toHaveBeenCalledExactlyOnceWith(200, [2]);
});

test('nobody cuts off a change, or a question that gives the server much to do', async () => {
  ask();
  ask({ timeout: 20_000 }, undefined, 'GET');
  expect(changes.size).toBe(2);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(changes.size).toBe(0);
});
