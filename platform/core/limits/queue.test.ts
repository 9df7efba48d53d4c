import { expect, test } from 'vitest';

import { createQueue } from './queue.ts';

test('callers take turns, nobody brings more than their share, and a failure holds nobody up', async () => {
  const inTurn = createQueue(3);
  const done: string[] = [];
  const bring = (caller: string) => inTurn(caller, async () => done.push(caller));
  const failing = () => inTurn('broken', () => Promise.reject(new Error('Broken')));
  const results = await Promise.allSettled([
    ...['many', 'many', 'many', 'many'].map(bring),
    failing(),
    bring('one'),
  ]);
  expect(done).toEqual(['many', 'one', 'many', 'many']);
  expect(results.slice(3, 5)).toMatchObject([{ reason: { status: 503 } }, { reason: { message: 'Broken' } }]);
  await bring('later');
  expect(done.at(-1)).toBe('later');
});
