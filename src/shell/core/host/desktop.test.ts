import { expect, onTestFinished, test, vi } from 'vitest';

import { desktopHost } from './desktop.ts';

test('the choice of a screen does not wait for ever for a program that lists none', async () => {
  vi.useFakeTimers();
  const desktopCapturer = { getSources: () => new Promise(() => {}) };
  vi.stubGlobal('nodeRequire', () => ({ desktopCapturer }));
  vi.stubGlobal('navigator', {});
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  const outcome = desktopHost().captureSources!().catch((error: unknown) => error);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await Promise.race([outcome, 'nothing yet'])).toBeInstanceOf(Error);
});
