import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { createSessionCheck } from './sessionCheck.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('believes a confirmed sign-in for a while, so that a request which is always refused asks no circle', async () => {
  const checkLoginInformation = vi.fn(async () => 'ok' as const);
  const check = createSessionCheck(() => ({ checkLoginInformation, isLoggedIn: () => true }), vi.fn());
  check();
  await vi.advanceTimersByTimeAsync(59_000);
  check();
  expect(checkLoginInformation).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(2000);
  check();
  expect(checkLoginInformation).toHaveBeenCalledTimes(2);
});

it.each([
  ['once that a sign-in has ended, however many requests were refused', true, 1],
  ['nothing at the start about a sign-in that has ended since the last visit', false, 0],
])('says %s', async (_, wasLoggedIn, times) => {
  const tellEnd = vi.fn();
  const auth = { checkLoginInformation: async () => 'error' as const, isLoggedIn: () => wasLoggedIn };
  const check = createSessionCheck(() => auth, tellEnd);
  check();
  check();
  await vi.advanceTimersByTimeAsync(0);
  expect(tellEnd).toHaveBeenCalledTimes(times);
});
