import { expect, test } from 'vitest';

import { lengthOf } from './emptyTime.ts';

type Visit = { came: number; went?: number };

test.each<[string, Visit[][], number]>([
  ['one after the other', [[{ came: 0, went: 40 }], [{ came: 40, went: 100 }]], 100],
  [
    'a break for which all left',
    [
      [
        { came: 0, went: 30 },
        { came: 70, went: 100 },
      ],
      [{ came: 5, went: 40 }],
    ],
    70,
  ],
  [
    'a long stay among short ones',
    [
      [{ came: 0, went: 100 }],
      [
        { came: 10, went: 20 },
        { came: 60, went: 70 },
      ],
    ],
    100,
  ],
  ['a visit without an end', [[{ came: 0, went: 10 }, { came: 20 }]], 90],
  [
    'a record whose end was moved back',
    [
      [
        { came: 0, went: 30 },
        { came: 170, went: 200 },
      ],
    ],
    30,
  ],
])('a call counts the time in which somebody was there: %s', (_, people, length) => {
  const members = people.map((visits) => ({ visits }));
  expect(lengthOf({ startedAt: 0, endedAt: 100, members })).toBe(length);
});
