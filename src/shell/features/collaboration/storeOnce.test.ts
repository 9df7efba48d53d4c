import { expect, test, vi } from 'vitest';

import { HttpError, type Http } from '../../core/server/http.ts';
import { createStoreOnce } from './storeOnce.ts';

vi.mock('../../../shared/pause.ts', () => ({ pause: async () => {} }));

const picture = { callID: 'c1', data: `data:image/jpeg;base64,${btoa('a pump')}` };
const lost = new HttpError(0, undefined);

/** A server whose photos are named by what they show. */
function setUp(photos: string[], owner = 'me') {
  const call = async (name: string, { id }: { id?: string }) =>
    name === 'GET /api/files/photos'
      ? photos.map((_id) => ({ _id, metadata: { owner, callID: 'c1' } }))
      : new Blob([id!]);
  const auth = { getCurrentUser: () => ({ _id: 'me' }) };
  return createStoreOnce({ auth, http: { call: call as unknown as Http['call'] } } as never);
}

test.each([
  ['is there', ['a tank', 'a pump'], 'me', lost, true],
  ['is not there', ['a tank', 'a vent'], 'me', lost, false],
  ["is a colleague's", ['a pump'], 'kim', lost, false],
  ['was refused', ['a pump'], 'me', new HttpError(413, 'TooLarge'), false],
])('an upload that %s', async (_, photos, owner, failure, isStored) => {
  const stored = setUp(photos, owner)(picture, () => Promise.reject(failure));
  await (isStored ? stored : expect(stored).rejects.toBe(failure));
});

test('what arrives after it was called failed is not sent again', async () => {
  const photos: string[] = [];
  const store = setUp(photos);
  const send = vi.fn(() => Promise.reject(lost));
  await expect(store(picture, send)).rejects.toBe(lost);
  photos.push('a pump');
  await store(picture, send);
  expect(send).toHaveBeenCalledOnce();
});
