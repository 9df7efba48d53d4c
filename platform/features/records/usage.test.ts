import { expect, test } from 'vitest';

import { usageOf } from './usage.ts';

const at = (minute: number) => Date.UTC(2026, 0, 1, 8, minute);

const call = (_id: string, ...visits: { came: number; went?: number }[]) => ({
  _id,
  members: visits.map((visit, place) => ({ id: `${place}`, name: '', visits: [visit] })),
});

test('usage is told whenever somebody comes, goes or misses a call', () => {
  const calls = [
    call('first', { came: at(0), went: at(10) }, { came: at(1), went: at(10) }),
    call('second', { came: at(5) }),
  ];
  const missed = [{ date: new Date(at(7)).toISOString() }];
  const told = usageOf(calls, missed).map(({ date, amountOfUsers, active, amountOfMissed }) =>
    [new Date(date).getUTCMinutes(), amountOfUsers, active, amountOfMissed].join(' '),
  );
  expect(told).toEqual(['0 1 1 0', '1 2 1 0', '5 3 2 0', '7 3 2 1', '7 3 2 0', '10 2 2 0', '10 1 1 0']);
});
