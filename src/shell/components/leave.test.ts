import { expect, onTestFinished, test, vi } from 'vitest';

import type { Shell } from '../core/shell.ts';
import { leave, leaveEverywhere } from './leave.ts';

// What a dead line was asked for never comes.
vi.mock('./dropUploads.ts', () => ({ dropUploads: () => new Promise(() => {}) }));

test('whoever signs out on a dead line is soon signed out, with files of what they have begun', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const logout = vi.fn(async () => {});
  const keptWork = { forget: async () => [{ uploads: 'picture' }] };
  const shell = { auth: { logout }, keptWork, logger: { error: console.error } };
  void leave(shell as unknown as Parameters<typeof leave>[0]);
  await vi.advanceTimersByTimeAsync(5000);
  expect(logout).toHaveBeenCalled();
});

test('who signs out everywhere leaves nothing here, also when the server has signed this device out first', async () => {
  let user = { _id: 'erik' };
  const forget = vi.fn(async () => []);
  const auth = {
    getCurrentUser: () => user,
    deleteAllLogins: async () => void (user = {} as typeof user),
  };
  const shell = { auth, keptWork: { begun: async () => [], forget } };
  await leaveEverywhere(shell as unknown as Shell);
  expect(forget).toHaveBeenCalledWith('erik');
});
