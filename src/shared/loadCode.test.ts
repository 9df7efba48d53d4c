import { afterEach, expect, test, vi } from 'vitest';

import { loadCode, loadPage } from './loadCode.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each([
  ['opens once the line is back', false, 'code'],
  ['is given up at once where the server has it no more', true, 'gone'],
])('what is opened without a line %s', async (_, isServerThere, outcome) => {
  vi.useFakeTimers();
  let isLineUp = false;
  vi.stubGlobal('fetch', async () => {
    if (!isServerThere) throw new TypeError('Failed to fetch');
  });
  const loading = loadPage(async () => {
    if (!isLineUp) throw new TypeError('Failed to fetch');
    return 'code';
  }).catch(() => 'gone');
  await vi.advanceTimersByTimeAsync(30_000);
  isLineUp = true;
  await vi.advanceTimersByTimeAsync(3000);
  await expect(loading).resolves.toBe(outcome);
});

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
