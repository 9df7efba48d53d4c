import { expect, test } from 'vitest';

import { layoutOf } from './layout.ts';

const phone = { isSmall: true };
const desk = { isSmall: false };
const board = { isShared: true, wish: 'both' } as const;
const question = { asking: 'question' } as const;
const request = { asking: 'request' } as const;

test.each([
  ['a board', 'dialog', { ...phone, ...board }],
  ['a board that was left for the conference', 'conference', { ...phone, ...board, wish: 'conference' }],
  ['a board and a question', 'conference', { ...phone, ...board, ...question }],
  ['a board and a waiting guest', 'conference', { ...phone, ...board, ...request }],
  ['the own files and a question', 'conference', { ...phone, ...question }],
  ['the own files and a waiting guest', 'dialog', { ...phone, ...request }],
  ['a ringing call and a question', 'dialog', { ...phone, ...question, outlastsOthers: true }],
  ['a board that opens above a ringing call', 'conference', { ...phone, ...board, mustWait: true }],
  ['a board on a desk', 'both', { ...desk, ...board }],
  ['a large board and a question on a desk', 'both', { ...desk, ...board, wish: 'dialog', ...question }],
  ['a large board on a desk', 'dialog', { ...desk, ...board, wish: 'dialog' }],
  ['a board that opens above a ringing call on a desk', 'conference', { ...desk, ...board, mustWait: true }],
] as const)('%s: %s', (_, layout, situation) => {
  expect(layoutOf(situation)).toBe(layout);
});
