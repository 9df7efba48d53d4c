import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { events } from '../../../shared/events.ts';
import type { Shell } from '../../core/shell.ts';
import { createOfflineNotice } from './offlineNotice.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

function setUp(offline = false) {
  const bus = events();
  const app = { state: { offline }, onEvent: bus.on, removeEvent: () => {} };
  const storage = { states: { showOfflineDialog: true } };
  const notice = createOfflineNotice({ app, storage } as unknown as Pick<Shell, 'app' | 'storage'>);
  notice.start();
  return { notice, tell: bus.send };
}

it('says after two seconds that the line is gone, and goes when it is back', () => {
  const { notice, tell } = setUp();
  tell('disconnect');
  vi.advanceTimersByTime(1500);
  tell('reconnect');
  vi.advanceTimersByTime(5000);
  expect(notice.shown.get()).toBe('nothing');

  tell('disconnect');
  tell('offline');
  vi.advanceTimersByTime(2000);
  expect(notice.shown.get()).toBe('notice');
  tell('connect');
  expect(notice.shown.get()).toBe('nothing');
});

it('once closed leaves a bar, and nothing at later losses', () => {
  const { notice, tell } = setUp(true);
  vi.advanceTimersByTime(2000);
  notice.toggle();
  expect(notice.shown.get()).toBe('bar');
  notice.toggle();
  expect(notice.shown.get()).toBe('notice');
  tell('connect');
  tell('disconnect');
  vi.advanceTimersByTime(5000);
  expect(notice.shown.get()).toBe('nothing');
});
