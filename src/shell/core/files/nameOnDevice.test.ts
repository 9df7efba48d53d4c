/*
 * Checks the stored names, whose limit counts bytes: 78 letters of 3 bytes and `.pdf` make 238,
 * and one more would pass 240.
 */
import { expect, test } from 'vitest';

import { nameOnDevice } from './nameOnDevice.ts';

test.each([
  ['../../plan 12:30.pdf', 'plan 12-30.pdf'],
  ['..', 'download'],
  // 3 bytes a letter, and 4.
  [`${'検'.repeat(300)}.pdf`, `${'検'.repeat(78)}.pdf`],
  [`a${'😀'.repeat(100)}.tar`, `a${'😀'.repeat(58)}.tar`],
  ['x'.repeat(300), 'x'.repeat(240)],
])('a phone stores %s', (name, stored) => {
  expect(nameOnDevice(name)).toBe(stored);
});
