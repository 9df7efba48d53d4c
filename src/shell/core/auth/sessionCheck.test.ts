/*
 * Runs the session check on fake timers, against a fake login answer and a toast whose shown text
 * each case can choose. One test moves the clock across the time of trust; the others count the
 * toasts after a failed answer.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { state } from '../../../shared/state.ts';
import { createSessionCheck } from './sessionCheck.ts';

const toastSaying = (text: string) => ({
  current: state({ text, id: 1, isFading: false }),
  show: vi.fn(() => () => {}),
});

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('believes a confirmed sign-in for a while, so that a request which is always refused asks no circle', async () => {
  const checkLoginInformation = vi.fn(async () => 'ok' as const);
  const check = createSessionCheck(
    () => ({ checkLoginInformation, isLoggedIn: () => true }),
    toastSaying(''),
  );
  check();
  // The answer arrives before the clock moves, so trust ends at 60 s: the check at 59 s is
  // dropped, the one at 61 s asks again.
  await vi.advanceTimersByTimeAsync(59_000);
  check();
  expect(checkLoginInformation).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(2000);
  check();
  expect(checkLoginInformation).toHaveBeenCalledTimes(2);
});

it.each([
  ['once that a sign-in has ended, however many requests were refused', true, '', 1],
  ['nothing that the screen has just said', true, 'service.connection.toast.sessionExpired', 0],
  ['nothing at the start about a sign-in that has ended since the last visit', false, '', 0],
])('says %s', async (_, wasLoggedIn, said, times) => {
  const auth = { checkLoginInformation: async () => 'error' as const, isLoggedIn: () => wasLoggedIn };
  const toast = toastSaying(said);
  const check = createSessionCheck(() => auth, toast);
  check();
  check();
  // Settles the pending answer without moving the clock.
  await vi.advanceTimersByTimeAsync(0);
  expect(toast.show).toHaveBeenCalledTimes(times);
});
