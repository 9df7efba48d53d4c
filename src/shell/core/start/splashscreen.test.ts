// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { BuildProfile } from '../buildProfile.ts';
import { fakePlatform } from '../fakes.ts';
import type { Platform } from '../platform.ts';
import { createStorage } from '../storage/storage.ts';
import { showSplashscreen } from './splashscreen.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

function greet({
  host = { iOS: true } as Partial<Platform>,
  lowPowerMode = false,
  freshStart = true,
  ...profile
}: Partial<BuildProfile['splashscreen']> & {
  host?: Partial<Platform>;
  lowPowerMode?: boolean;
  freshStart?: boolean;
} = {}) {
  const storage = createStorage({ notifications: { pushToken: '', pushType: '' } });
  const media = { type: 'video', video: { src: 'hello.webm', muted: true, loop: false }, image: { src: '' } };
  const splashscreen = { ...storage.app.splashscreen, enabled: true, media, ...profile };
  storage.app = { ...storage.app, splashscreen };
  storage.states.freshStart = freshStart;
  const state = { offline: false, registered: false, inIntent: false, asleep: false, lowPowerMode };
  showSplashscreen({ app: { state }, platform: fakePlatform(host), storage, texts: { t: (key) => key } });
  return () => document.querySelector('.splashscreen') !== null;
}

test.each([
  ['a phone', {}, true],
  ['a browser', { host: {} }, false],
  ['a browser that the build names', { host: {}, showOn: ['web'] }, true],
  ['glasses that the build does not name', { host: { vuzix: true, hmt1: true }, showOn: ['vuzix'] }, false],
  ['every host when none is named', { host: {}, showOn: [] }, true],
  ['a phone that saves power', { lowPowerMode: true }, false],
  ['a phone that has started before', { freshStart: false }, false],
])('on %s', (_, situation, isShown) => {
  expect(greet(situation)()).toBe(isShown);
});

test.each([
  ['a video without an end of its own', {}, 30_000],
  ['as long as the build says', { duration: 2000 }, 2000],
])('it leaves after %s', (_, profile, time) => {
  const isShown = greet({ ...profile, fade: false });
  vi.advanceTimersByTime(time - 1);
  expect(isShown()).toBe(true);
  vi.advanceTimersByTime(2);
  expect(isShown()).toBe(false);
});
