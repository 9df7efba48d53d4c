import { expect, onTestFinished, test, vi } from 'vitest';

import { captureSources } from './desktopHost.ts';

test('whoever shares a screen is not left waiting for a program that lists none', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('nodeRequire', () => ({ desktopCapturer: { getSources: () => new Promise(() => {}) } }));
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  const outcome = captureSources(150).catch((error: unknown) => error);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await outcome).toBeInstanceOf(Error);
});
