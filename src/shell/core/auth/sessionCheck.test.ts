import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { createSessionCheck } from './sessionCheck.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('believes a confirmed sign-in for a while, so that a request which is always refused asks no circle', async () => {
  const checkLoginInformation = vi.fn(async () => 'ok' as const);
  const check = createSessionCheck(() => ({ checkLoginInformation }));
  check();
  await vi.advanceTimersByTimeAsync(59_000);
  check();
  expect(checkLoginInformation).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(2000);
  check();
  expect(checkLoginInformation).toHaveBeenCalledTimes(2);
});
