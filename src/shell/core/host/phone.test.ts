// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest';

import { phoneHost } from './phone.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it.each([
  ['the web view of another app goes on without a host', false, {}, 1],
  ['a host that is still starting is waited for', false, { cordova: {} }, 0],
  ['our own app waits for its host', true, {}, 0],
])('%s', async (_, isOwnApp, globals, times) => {
  vi.useFakeTimers();
  for (const [name, value] of Object.entries({ screen: { orientation: {} }, ...globals }))
    vi.stubGlobal(name, value);
  const host = phoneHost({ isOwnApp });
  await vi.dynamicImportSettled();
  const [early, late] = [vi.fn(), vi.fn()];
  host.on('ready', early);
  await vi.runAllTimersAsync();
  host.on('ready', late);
  await vi.runAllTimersAsync();
  expect([early.mock.calls.length, late.mock.calls.length]).toEqual([times, times]);
});

it("joins the host's own list, also from before there was one, and leaves it without its help", async () => {
  vi.stubGlobal('screen', { orientation: {} });
  const listeners = new Set<() => void>();
  const host = phoneHost({ isOwnApp: true });
  const [lasting, ending] = [vi.fn(), vi.fn()];
  const life = new AbortController();
  host.on('backbutton', lasting);
  vi.spyOn(document, 'addEventListener').mockImplementation((_: string, listener: any) => {
    listeners.add(listener);
  });
  vi.spyOn(document, 'removeEventListener').mockImplementation((_: string, listener: any) => {
    listeners.delete(listener);
  });
  document.dispatchEvent(new Event('deviceready'));
  host.on('backbutton', ending, { signal: life.signal });
  await vi.waitFor(() => expect(listeners.size).toBe(2));
  life.abort();
  for (const listener of listeners) listener();
  expect([lasting.mock.calls.length, ending.mock.calls.length]).toEqual([1, 0]);
});

it('is ready only when what its plugins can do is at hand', async () => {
  vi.stubGlobal('screen', { orientation: {} });
  const host = phoneHost({ isOwnApp: true });
  const version = new Promise((resolve) => host.on('ready', () => resolve(host.appVersion?.())));
  vi.stubGlobal('cordova', { getAppVersion: { getVersionNumber: async () => '4.4.1' } });
  document.dispatchEvent(new Event('deviceready'));
  expect(await version).toBe('4.4.1');
});
