import { expect, test } from 'vitest';

import { createAttempts } from './attempts.ts';

test('blocks a key after too many failures in a row, for a while', () => {
  let now = 0;
  const attempts = createAttempts({ allowed: 3, blockFor: 60_000, now: () => now });
  attempts.failed('a');
  attempts.failed('a');
  attempts.succeeded('a');
  for (let guess = 0; guess < 3; guess++) {
    expect(attempts.blockTime('a')).toBe(0);
    attempts.failed('a');
  }
  expect([attempts.blockTime('a'), attempts.blockTime('b')]).toEqual([60, 0]);
  now = 59_500;
  expect(attempts.blockTime('a')).toBe(1);
  now = 60_000;
  expect(attempts.blockTime('a')).toBe(0);
});

test('of made-up keys only the latest are kept', () => {
  const attempts = createAttempts({ allowed: 1 });
  for (let key = 0; key <= 100_000; key++) attempts.failed(String(key));
  expect([attempts.blockTime('0'), attempts.blockTime('100000')]).toEqual([0, 120]);
});
