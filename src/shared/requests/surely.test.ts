import { expect, test } from 'vitest';

import { RequestError } from './RequestError.ts';
import { newSince } from './surely.ts';

const lost = new RequestError(0);

test('what is new is known only where the list was read before', async () => {
  const records = [{ _id: 'old' }];
  const added = await newSince(async () => [...records]);
  const unknown = await newSince(async () => (records.length === 1 ? Promise.reject(lost) : records));
  records.push({ _id: 'new' });
  expect([await added(), await unknown()]).toEqual([[{ _id: 'new' }], null]);
});
