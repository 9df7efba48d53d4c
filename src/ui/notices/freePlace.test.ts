/*
 * Runs a table of occupied spans through `freePlace` and compares the distance at which the toast
 * comes to stand.
 */
import { expect, it } from 'vitest';

import { freePlace } from './freePlace.ts';

it.each<[string, [from: number, to: number][], number]>([
  ['at the edge of an empty screen', [], 8],
  ['clear of a bar', [[0, 64]], 72],
  [
    'past a gap that is too small',
    [
      [0, 64],
      [90, 140],
    ],
    148,
  ],
  [
    'in a gap that it just fills',
    [
      [0, 64],
      [104, 360],
    ],
    64,
  ],
  [
    'on a large tile rather than on a button',
    [
      [0, 64],
      [64, 300],
      [300, 360],
    ],
    72,
  ],
  [
    'at its edge where it would lie on tiles anywhere',
    [
      [0, 176],
      [184, 360],
    ],
    8,
  ],
])('a toast stands %s', (_where, spans, distance) => {
  const obstacles = spans.map(([from, to]) => ({ from, to, weight: 1 }));
  // The toast is 40 high and may begin from 8 to 312. In the last case 176 would hide 32/176 =
  // 0.18, not less than 0.75 × 40/176 = 0.17, so 8 stays.
  expect(freePlace(obstacles, 40, 8, 312)).toBe(distance);
});
