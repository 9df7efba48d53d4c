import { expect, test } from 'vitest';

import { getInitials } from './initials.ts';

test.each([
  ['Özlem Kaya', 'ÖK'],
  ['Юлия', 'Ю'],
  ['𠮷田 Ken', '𠮷K'],
  [' Ada  maria Lovelace King', 'AmL'],
  ['', ''],
])('the initials of "%s" are "%s"', (name, initials) => {
  expect(getInitials(name)).toBe(initials);
});
