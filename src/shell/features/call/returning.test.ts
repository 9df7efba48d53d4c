// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest';

import { forgetCall, isReturningTo, rememberCall } from './returning.ts';

afterEach(() => vi.restoreAllMocks());

it.each([
  ['', true],
  [`${location.origin}/dashboard`, true],
  ['https://elsewhere.example/', false],
])('a tab that comes from "%s" is back in its call at once: %s', (referrer, isBack) => {
  vi.spyOn(document, 'referrer', 'get').mockReturnValue(referrer);
  rememberCall('c1');
  expect([isReturningTo('c1'), isReturningTo('c2')]).toEqual([isBack, false]);
  forgetCall();
  expect(isReturningTo('c1')).toBe(false);
});
