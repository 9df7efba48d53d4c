import { expect, onTestFinished, test, vi } from 'vitest';

import { RequestError } from './RequestError.ts';
import { newSince, surely } from './surely.ts';

const [lost, refused] = [new RequestError(0), new RequestError(400)];

/** How a request ended whose looks brought these in turn, and then nothing more. */
async function send(failure: Error, looks: (string | null | Error)[], signal?: AbortSignal) {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const find = vi.fn(async () => {
    const found = looks.shift();
    if (found instanceof Error) throw found;
    return found;
  });
  const request = vi.fn(() => Promise.reject(failure));
  const outcome = surely(request, { find, signal }).catch((error: unknown) => error);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(request).toHaveBeenCalledOnce();
  return [await outcome, find.mock.calls.length];
}

test.each<[string, Error, (string | null | Error)[], unknown, number]>([
  ['that was refused', refused, ['made'], refused, 0],
  ['whose answer got lost', lost, ['made'], 'made', 1],
  ['that is done seconds later, on a line that comes back', lost, ['', lost, 'made'], 'made', 3],
  ['that never arrived', lost, [], lost, 4],
  ['of which no look can tell', lost, [null, 'made'], lost, 1],
])('a request %s', async (_, failure, looks, outcome, count) => {
  expect(await send(failure, looks)).toEqual([outcome, count]);
});

test('nobody looks for somebody who has gone', async () => {
  const gone = new Error('gone');
  expect(await send(lost, ['made'], AbortSignal.abort(gone))).toEqual([gone, 0]);
});

test('what is new is known only where the list was read before', async () => {
  const records = [{ _id: 'old' }];
  const added = await newSince(async () => [...records]);
  const unknown = await newSince(async () => (records.length === 1 ? Promise.reject(lost) : records));
  records.push({ _id: 'new' });
  expect([await added(), await unknown()]).toEqual([[{ _id: 'new' }], null]);
});
