import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { followBackButton } from './backButton.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

it('leaves the app at the second press, when that comes soon enough', () => {
  let press = () => {};
  const quit = vi.fn<() => void>();
  const show = vi.fn<() => () => void>();
  const host = { quit, on: (_: string, listener: () => void) => void (press = listener) };
  const logger = { error: expect.unreachable };
  followBackButton(
    { host, toast: { show }, logger } as unknown as Parameters<typeof followBackButton>[0],
    new AbortController().signal,
  );
  press();
  vi.advanceTimersByTime(3500);
  press();
  expect(show).toHaveBeenCalledTimes(2);
  expect(quit).not.toHaveBeenCalled();
  vi.advanceTimersByTime(2900);
  press();
  expect(quit).toHaveBeenCalledOnce();
  press();
  expect(show).toHaveBeenCalledTimes(3);
});
