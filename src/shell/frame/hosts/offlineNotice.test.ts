// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { testShell } from '../../testing.tsx';
import { createOfflineNotice } from './offlineNotice.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

async function setUp(offline = false) {
  const { shell, receive } = await testShell();
  if (offline) window.dispatchEvent(new Event('offline'));
  const notice = createOfflineNotice(shell);
  notice.start();
  return { notice, receive };
}

it('says after two seconds that the line is gone, and goes when it is back', async () => {
  const { notice, receive } = await setUp();
  receive('disconnect');
  vi.advanceTimersByTime(1500);
  receive('connect');
  await vi.advanceTimersByTimeAsync(5000);
  expect(notice.shown.get()).toBe('nothing');

  receive('disconnect');
  window.dispatchEvent(new Event('offline'));
  vi.advanceTimersByTime(2000);
  expect(notice.shown.get()).toBe('notice');
  receive('connect');
  expect(notice.shown.get()).toBe('nothing');
});

it('once closed leaves a bar, and nothing at later losses', async () => {
  const { notice, receive } = await setUp(true);
  vi.advanceTimersByTime(2000);
  notice.toggle();
  expect(notice.shown.get()).toBe('bar');
  notice.toggle();
  expect(notice.shown.get()).toBe('notice');
  receive('connect');
  receive('disconnect');
  await vi.advanceTimersByTimeAsync(5000);
  expect(notice.shown.get()).toBe('nothing');
});
