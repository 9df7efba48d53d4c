import { expect, it } from 'vitest';

import { caretAfter, digitsOf, fromAddress, inGroups } from './serviceNumber.ts';

it.each([
  ['123 456 789', '123 456 789'],
  ['Service Number: 123-456-789', '123 456 789'],
  ['1234567890', '123 456 789'],
  ['1234', '123 4'],
  ['۱۲۳ ٤٥٦ ๗๘９', '123 456 789'],
  ['no digit', ''],
])('reads %s as %s', (typed, shown) => {
  expect(inGroups(digitsOf(typed, 9))).toBe(shown);
});

it('keeps the caret behind the digit that was typed last, wherever the groups move', () => {
  // "9" typed between 2 and 3 of "123 456".
  expect(caretAfter('129', inGroups('1293456'))).toBe(3);
  // A fourth digit opens a group.
  expect(caretAfter('1234', inGroups('1234'))).toBe(5);
});

it.each([
  ['123456789', '123456789'],
  ['-12345678', ''],
  ['12345678', ''],
  ['1234567.9', ''],
  [undefined, ''],
])('takes %s of an address as "%s"', (value, taken) => {
  expect(fromAddress(value, 9)).toBe(taken);
});
