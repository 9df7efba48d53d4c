import { expect, it } from 'vitest';

import { directionOf } from './rules.ts';

it.each([
  ['فشار 180 bar است؟', 'rtl'],
  ['180 bar? بله', 'ltr'],
  ['7: فشار', 'rtl'],
  ['', 'ltr'],
])('the line that quotes %j runs %s', (textContent, direction) => {
  expect(directionOf({ textContent })).toBe(direction);
  expect(directionOf({ type: 'image', textContent })).toBeUndefined();
});
