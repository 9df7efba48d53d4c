import { expect, test } from 'vitest';

import { isPage } from './answers.ts';

test.each([
  ['\n<!doctype html>', 200, true],
  ['<html>', 502, false],
  ['fine', 200, false],
  [{ text: '<p>' }, 200, false],
])('%j with the status %i is a page in place of an answer: %s', (data, status, isInPlace) => {
  expect(isPage(status, data)).toBe(isInPlace);
});
