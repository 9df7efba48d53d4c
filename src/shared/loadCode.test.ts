import { afterEach, expect, test, vi } from 'vitest';

import { loadCode } from './loadCode.ts';

afterEach(() => vi.useRealTimers());

test('code that was on its way when the device fell asleep still comes', async () => {
  vi.useFakeTimers();
  let lose = (_error: Error) => {};
  const lost = new Promise<string>((_, reject) => {
    lose = reject;
  });
  const load = vi.fn(async () => 'code').mockReturnValueOnce(lost);
  const loading = loadCode(load);
  await vi.advanceTimersByTimeAsync(2000);
  // Timers that were due meanwhile go off before the page hears that its request has died.
  vi.runOnlyPendingTimers();
  lose(new TypeError('Failed to fetch'));
  await vi.advanceTimersByTimeAsync(3000);
  await expect(loading).resolves.toBe('code');
});
