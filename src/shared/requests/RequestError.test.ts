import { expect, test } from 'vitest';

import { isAnswer, isRefusal, RequestError } from './RequestError.ts';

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
  const error = new RequestError(status);
  expect([isRefusal(error) && 'refused', isAnswer(error) && 'failed', 'unknown'].find(Boolean)).toBe(outcome);
});
