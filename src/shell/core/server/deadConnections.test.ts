// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { SocketEvents, ToWidgets } from '../../../protocol/contract.ts';
import { events } from '../../../shared/events.ts';
import { loadCode } from '../../../shared/loadCode.ts';
import { awaitedCode, changes } from '../../../shared/requests/openRequests.ts';
import { freeConnections } from './deadConnections.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
// `changes` and `awaitedCode` are shared by the whole module, so an entry left by one test would
// count as work under way in the next.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  changes.clear();
  awaitedCode.clear();
});

/** A page whose line died and is back. `answers` tells which requests the server answers. */
function comeBack(answers: (credentials?: string) => boolean) {
  const stop = vi.fn();
  vi.stubGlobal('stop', stop);
  Object.assign(document, { fonts: [] });
  Object.assign(navigator, { userAgentData: {} });
  // An unanswered request stays open until its signal aborts, as on a connection that hangs, and
  // then rejects with the signal's reason.
  vi.stubGlobal('fetch', (_: string, { credentials, signal }: RequestInit) => {
    if (answers(credentials)) return Promise.resolve(new Response());
    return new Promise((_, reject) => signal!.addEventListener('abort', () => reject(signal!.reason)));
  });
  const socket = events<SocketEvents>();
  const frames = events<ToWidgets>();
  freeConnections(socket, frames, () => true);
  socket.send('connect');
  socket.send('disconnect', 'ping timeout');
  socket.send('connect');
  return { stop, frames };
}

// With only the requests without cookies answered, the further one returns at once, and 2 * 3000 =
// 6000 ms later the connections count as held. If the usual request is answered too, it wins the
// race.
test.each([
  ['all usual connections are held', 1, (credentials?: string) => credentials === 'omit'],
  ['the server answers', 0, () => true],
  ['the line carries nothing', 0, () => false],
])('when %s, requests are ended %i times', async (_, times, answers) => {
  const { stop } = comeBack(answers);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(stop).toHaveBeenCalledTimes(times);
});

test.each([
  ['never comes', 1, 60_000],
  ['takes its time', 0, 12_000],
])('when code that is asked for after the return %s, requests are ended %i times', async (_, times, wait) => {
  const { stop } = comeBack(() => true);
  // Lets the look that follows the return finish first. The server answers everything, so a later
  // end of requests can only come from the code that hangs.
  await vi.advanceTimersByTimeAsync(2000);
  // The test watches for 30 seconds: a load of 12 seconds ends within them, one of 60 doesn't.
  loadCode(() => new Promise((resolve) => setTimeout(resolve, wait))).catch(() => {});
  await vi.advanceTimersByTimeAsync(30_000);
  expect(stop).toHaveBeenCalledTimes(times);
});

test('a picture that did not come for want of the line is asked for again', () => {
  const picture = document.body.appendChild(document.createElement('img'));
  picture.src = '/api/files/get/p1';
  // Watched only after the first `src` is set, so the call that is found comes from the return of
  // the line.
  const ask = vi.spyOn(picture, 'setAttribute');
  comeBack(() => true);
  expect(ask).toHaveBeenCalledWith('src', '/api/files/get/p1');
  picture.remove();
});

test('nothing that is being saved is cut off, in the page or in a frame', async () => {
  const { stop, frames } = comeBack((credentials) => credentials === 'omit');
  let isFrameBusy = true;
  const giveUp = vi.fn();
  // This frame agrees before the next listener asks to wait. Its `giveUp` must be kept until all
  // have been heard, and dropped if one is busy.
  frames.on('requests:end', ({ agree }) => agree(giveUp));
  frames.on('requests:end', ({ wait }) => isFrameBusy && wait());
  changes.add('save');
  await vi.advanceTimersByTimeAsync(20_000);
  // From here only the frame is still saving, and that alone must hold everything back.
  changes.clear();
  await vi.advanceTimersByTimeAsync(5000);
  for (const end of [stop, giveUp]) expect(end).not.toHaveBeenCalled();
  isFrameBusy = false;
  await vi.advanceTimersByTimeAsync(1000);
  for (const end of [stop, giveUp]) expect(end).toHaveBeenCalledOnce();
});
