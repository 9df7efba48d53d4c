// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { testShell } from '../testing.tsx';
import { followBackButton } from './backButton.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

it('leaves the app at the second press, when that comes soon enough', async () => {
  let press = () => {};
  const quit = vi.fn<() => void>();
  const { shell, said } = await testShell({ host: { quit } });
  vi.spyOn(shell.host, 'on').mockImplementation((_, listener) => void (press = listener));
  followBackButton(shell, new AbortController().signal);
  press();
  vi.advanceTimersByTime(3500);
  press();
  expect(said).toHaveBeenCalledTimes(2);
  expect(quit).not.toHaveBeenCalled();
  vi.advanceTimersByTime(2900);
  press();
  expect(quit).toHaveBeenCalledOnce();
  press();
  expect(said).toHaveBeenCalledTimes(3);
});
