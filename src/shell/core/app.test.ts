// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';

import { createApp } from './app.ts';
import type { Host } from './host/host.ts';
import { palette } from './palette.ts';
import { detectPlatform } from './platform.ts';
import { createStorage } from './storage/storage.ts';
import { createTexts } from './texts/texts.ts';

const quiet = () => {};

/**
 * Only the host's `on` is stubbed by default, so a test adds just the host abilities it needs. The
 * server address defaults to the page's own origin, which keeps the host name check quiet, and the
 * storage works on the real `localStorage`.
 */
function start(host: Partial<Host> = {}, hostname = location.origin) {
  const logger: any = { event: quiet, error: vi.fn(), log: quiet, custom: () => quiet };
  const storage = createStorage({ notifications: { pushToken: '', pushType: '' } }, localStorage, hostname);
  const app = createApp({
    platform: detectPlatform({ userAgent: 'Chrome/156', system: '', touchPoints: 0, isDesktopHost: false }),
    host: { on: quiet, ...host },
    storage,
    logger,
    texts: createTexts(async () => ({})),
    toast: { show: () => quiet },
    socket: { on: () => quiet },
    auth: { resetLoginInformation: quiet },
    warnOfLowPower: quiet,
    failLate: quiet,
  });
  return { app, storage, logger };
}

// `start` hands the one `localStorage` to each new storage, so what an earlier test kept there,
// such as a theme, must not become the next test's starting value.
beforeEach(() => localStorage.clear());

it('changes its state before the first listener hears', () => {
  const { app } = start();
  // The expectation sits inside the listener, because a look at the state after `trigger` could
  // not tell which came first.
  const heard = vi.fn(() => expect(app.state.offline).toBe(false));
  app.onEvent('connect', heard);
  app.trigger('connect');
  expect(heard).toHaveBeenCalledOnce();
  expect(app.stateChanges.get().offline).toBe(false);
});

it('removes the very listener it was given', () => {
  const { app } = start();
  // Both wrappers have the same source text but are different functions. A removal that compared
  // text would take the first one, and the counts would be 0 and 1 instead of 1 and 0.
  const listeners = [vi.fn(), vi.fn()].map((heard) => ({ heard, listener: () => heard() }));
  for (const { listener } of listeners) app.onEvent('resize', listener);
  app.removeEvent('resize', listeners[1]!.listener);
  dispatchEvent(new Event('resize'));
  expect(listeners.map(({ heard }) => heard.mock.calls.length)).toEqual([1, 0]);
  // Removing a listener a second time throws, as does an unknown event name.
  expect(() => app.removeEvent('resize', listeners[1]!.listener)).toThrow('no such event callback');
  expect(() => app.onEvent('nothing' as any, quiet)).toThrow('There is no nothing event');
});

it('tells late listeners that the host is ready, once', () => {
  let ready = quiet;
  const { app } = start({
    on: (name, listener) => {
      // Catches the listener that `createApp` registers with the host, so that the test decides
      // when the host gets ready.
      if (name === 'ready') ready = listener;
    },
  });
  ready();
  const heard = vi.fn();
  app.onEvent('ready', heard);
  // The late listener was already called when it was added, so a second signal must not reach it.
  // `[[]]` stands for one call without arguments.
  ready();
  expect(heard.mock.calls).toEqual([[]]);
});

it('lets nobody else raise its own events, and fails towards nobody', () => {
  const { app } = start();
  const complaint = vi.spyOn(console, 'error').mockReturnValue();
  const heard = vi.fn();
  app.onEvent('config', heard);
  app.trigger('config', {});
  app.trigger('nothing' as any);
  expect(heard).not.toHaveBeenCalled();
  // One complaint for `config`, which only the app itself may raise, and one for the unknown name;
  // neither call throws.
  expect(complaint).toHaveBeenCalledTimes(2);
});

it('applies, keeps and tells a theme', () => {
  const { app, storage } = start();
  const heard = vi.fn();
  app.onEvent('theme-changed', heard);
  // Case doesn't matter, an unknown name leaves the theme as it is, and a call without a name just
  // reads it.
  expect([app.theme('DARK'), app.theme('blue'), app.theme()]).toEqual(['dark', 'dark', 'dark']);
  expect([...document.documentElement.classList]).toEqual(['dark-mode']);
  expect(storage.data.theme).toBe('dark');
  // All three calls tell, even the two that change nothing. The theme applied by `createApp` isn't
  // counted, since the listener came later.
  expect(heard).toHaveBeenCalledTimes(3);
});

it.each([
  [`${location.origin}/`, false],
  ['https://elsewhere.example', true],
])('compares the page with the server address %s', (hostname, isMismatch) => {
  // `createApp` compares the two strictly, and an origin has no slash at its end, so the first
  // case also needs the storage to drop that slash.
  expect(start({}, hostname).storage.states.hostnameMissmatch).toBe(isMismatch);
});

it('is in an intent exactly while the share sheet is open', async () => {
  let close = quiet;
  const { app } = start({
    // The sheet stays open until `close` rejects, so this also covers a share that fails.
    share: () => new Promise((_, reject) => (close = () => reject(new Error('closed')))),
  });
  const sheet = { message: 'm', subject: 's', url: 'u', chooserTitle: '' };
  app.share(sheet);
  // An empty `chooserTitle` is enough for `share` to return before it touches the state.
  expect(app.state.inIntent).toBe(false);
  app.share({ ...sheet, chooserTitle: 'c' });
  expect(app.state.inIntent).toBe(true);
  close();
  await vi.waitFor(() => expect(app.state.inIntent).toBe(false));
});

it('formats dates for languages that the browser names differently, and leaves other values alone', async () => {
  const { app } = start();
  app.setLanguage({ code: 'cn' });
  await vi.waitFor(() => expect(app.getLanguage()).toBe('cn'));
  expect(document.documentElement.lang).toBe('zh-CN');
  // Months count from 0, so 4 is May.
  expect(app.toLocaleDateString(new Date(2024, 4, 6), { month: 'long' })).toBe('五月');
  expect(app.toLocaleString('a text')).toBe('a text');
});

it('draws colours that can be told apart', () => {
  // The hues go round the circle once for each step: 0, 120 and 240 first, then 60, 180 and 300
  // between them.
  expect(palette({ amount: 6, steps: 2, conversion: 'hex' })).toEqual([
    '#df2020',
    '#20df20',
    '#2020df',
    '#dfdf20',
    '#20dfdf',
    '#df20df',
  ]);
  const without = palette({ exclude: { start: 90, length: 60 }, output: 'record' }) as { h: number }[];
  expect(without).toHaveLength(24);
  // The excluded range holds its start but not its end: 90 + 60 = 150 is allowed again.
  expect(without.some(({ h }) => h >= 90 && h < 150)).toBe(false);
  expect(palette({ amount: 3, conversion: 'rgba' })[1]).toBe('rgba(32,223,32,1)');
});
