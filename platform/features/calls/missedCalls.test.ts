import { expect, test } from 'vitest';

import { createMissedCalls } from './missedCalls.ts';

test('whoever rings on and on is noted ten times an hour, and keeps nobody else from being noted', () => {
  const noted: string[] = [];
  const records = { table: () => ({ save: () => {}, all: () => [] }), users: { where: () => [] } };
  const notifications = {
    notify: (_: unknown, __: unknown, { partner }: { partner: { id: string } }) => noted.push(partner.id),
  };
  const missedCalls = createMissedCalls({ records, notifications } as never);
  for (let ring = 0; ring < 30; ring++) missedCalls.note({ id: 'a', name: '' }, { _id: 'called' } as never);
  missedCalls.note({ id: 'b', name: '' }, { _id: 'called' } as never);
  expect(noted).toEqual([...Array.from({ length: 10 }, () => 'a'), 'b']);
});
