import { expect, test } from 'vitest';

import { createPace } from './pace.ts';

test('work is paid off with time, by each key for itself; what was too much is not held against it', () => {
  let now = 0;
  const charge = createPace({ share: 0.5, longest: 100 }, () => now);
  expect([charge('a', 20), charge('a', 20), charge('b', 1)]).toEqual([40, 80, 2]);
  expect([charge('a', 20), charge('a', 20)]).toEqual([120, 120]);
  now = 50;
  expect(charge('a', 1)).toBe(32);
  now = 5000;
  expect(charge('a', 1)).toBe(2);
});
