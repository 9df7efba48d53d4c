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
  const listeners = new Map<string, (detail: unknown) => void>();
  const host = {
    on: (name: string, listener: (detail: unknown) => void) => void listeners.set(name, listener),
  };
  const { shell, receive } = await testShell({ host });
  if (offline) window.dispatchEvent(new Event('offline'));
  const open = () => {
    const notice = createOfflineNotice(shell);
    notice.start();
    return notice;
  };
  const tell = (name: string) => listeners.get(name)?.({});
  return { notice: open(), reopen: open, receive, broadcasts: shell.broadcasts, tell };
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

it('once closed is a bar, also at later losses', async () => {
  const { notice, receive } = await setUp(true);
  vi.advanceTimersByTime(2000);
  notice.toggle();
  expect(notice.shown.get()).toBe('bar');
  notice.toggle();
  expect(notice.shown.get()).toBe('notice');
  receive('connect');
  expect(notice.shown.get()).toBe('nothing');
  receive('disconnect');
  await vi.advanceTimersByTimeAsync(5000);
  expect(notice.shown.get()).toBe('bar');
});

it('says nothing of the line that a sleeping phone app gave up, unless it stays away afterwards', async () => {
  const { notice, receive, tell } = await setUp();
  tell('pause');
  receive('disconnect');
  await vi.advanceTimersByTimeAsync(60_000);
  tell('resume');
  vi.advanceTimersByTime(1000);
  expect(notice.shown.get()).toBe('nothing');
  vi.advanceTimersByTime(1000);
  expect(notice.shown.get()).toBe('notice');
  receive('connect');
  expect(notice.shown.get()).toBe('nothing');
});

it('is back after another network or a sign-in, where the server still cannot be reached', async () => {
  const { broadcasts, notice, receive } = await setUp();
  receive('disconnect');
  vi.advanceTimersByTime(2000);
  for (const change of [
    () => window.dispatchEvent(new Event('online')),
    () => broadcasts.send('AUTH:USER_LOGGED_IN'),
  ]) {
    change();
    expect(notice.shown.get()).toBe('nothing');
    vi.advanceTimersByTime(2000);
    expect(notice.shown.get()).toBe('notice');
  }
});

it('says so on a page that opens after the sign-in was read, where no line has come', async () => {
  const { broadcasts, receive, reopen } = await setUp();
  receive('disconnect');
  broadcasts.send('AUTH:USER_LOGGED_IN');
  const notice = reopen();
  vi.advanceTimersByTime(2000);
  expect(notice.shown.get()).toBe('notice');
});
