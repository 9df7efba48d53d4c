import { expect, test } from 'vitest';

import { isFaulty, isPage, isRefused } from './answers.ts';

test.each([
  ['no answer', 0, 'unknown'],
  ['a refusal', 403, 'refused'],
  ['a request that came too slowly', 408, 'unknown'],
  ['a server that is overrun', 429, 'unknown'],
  ['a server that fails', 500, 'failed'],
  ['a proxy that has lost the server', 502, 'unknown'],
  ['a proxy that has waited for too long', 504, 'unknown'],
  ['a full disk', 507, 'failed'],
  ['a hotspot before its sign-in', 511, 'unknown'],
  ['a network before the server that has waited for too long', 524, 'unknown'],
])('after %s (%i) what was asked has %s', (_, status, outcome) => {
  expect([isRefused(status) && 'refused', isFaulty(status) && 'failed', 'unknown'].find(Boolean)).toBe(
    outcome,
  );
});

test.each([
  ['\n<!doctype html>', 200, true],
  ['<html>', 502, false],
  ['fine', 200, false],
  [{ text: '<p>' }, 200, false],
])('%j with the status %i is a page in place of an answer: %s', (data, status, isInPlace) => {
  expect(isPage(status, data)).toBe(isInPlace);
});
