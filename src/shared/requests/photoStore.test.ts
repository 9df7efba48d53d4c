import { expect, test, vi } from 'vitest';

import type { FileRecord } from '../../protocol/files.ts';
import { state } from '../state.ts';
import { UnknownOutcome } from './deliver.ts';
import { createPhotoStore, type Photos } from './photoStore.ts';
import { RequestError } from './RequestError.ts';

vi.mock('../pause.ts', () => ({ pause: async () => {} }));

const picture = { callID: 'c1', data: `data:image/jpeg;base64,${btoa('a pump')}` };
const [lost, refused] = [new RequestError(0), new RequestError(400)];

/** A server whose photos are named by what they show. */
const setUp = (names: string[], { owner = 'me', ...others }: Partial<Photos> & { owner?: string } = {}) =>
  createPhotoStore({
    line: { isUp: state(true) },
    me: () => 'me',
    list: async () =>
      names.map((_id) => ({ _id, metadata: { owner, callID: 'c1' } }) as unknown as FileRecord),
    get: async (id) => new Blob([id]),
    ...others,
  });

test.each([
  ['is there', ['a tank', 'a pump'], 'me', lost, true],
  ['is not there', ['a tank', 'a vent'], 'me', lost, false],
  ["is a colleague's", ['a pump'], 'kim', lost, false],
  ['was refused', ['a pump'], 'me', refused, false],
])('an upload that %s', async (_, names, owner, failure, isStored) => {
  const stored = setUp(names, { owner })(picture, () => Promise.reject(failure));
  await (isStored ? stored : expect(stored).rejects.toBe(failure));
});

test('what arrives after it was called failed is not sent again', async () => {
  const names: string[] = [];
  const store = setUp(names);
  const send = vi.fn(() => Promise.reject(lost));
  await expect(store(picture, send)).rejects.toBe(lost);
  names.push('a pump');
  await store(picture, send);
  expect(send).toHaveBeenCalledOnce();
});

test.each([
  ['is there', ['a pump'], 0],
  ['never arrived', [], 1],
])('a picture that somebody else has begun to send, and that %s', async (_, names, times) => {
  const send = vi.fn(async () => {});
  await setUp(names)({ ...picture, isUnderWay: true }, send);
  expect(send).toHaveBeenCalledTimes(times);
});

test('a dead line keeps nobody waiting for look after look', async () => {
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => {
    const limit = new AbortController();
    setTimeout(() => limit.abort());
    return limit.signal;
  });
  const list = vi.fn(
    (signal: AbortSignal) =>
      new Promise<never>((_, reject) => signal.addEventListener('abort', () => reject(lost))),
  );
  await expect(setUp([], { list })(picture, () => Promise.reject(lost))).rejects.toThrow(UnknownOutcome);
  expect(list).toHaveBeenCalledOnce();
});
