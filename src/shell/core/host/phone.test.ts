// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest';

import { phoneHost } from './phone.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it.each([
  ['the web view of another app goes on without a host', false, {}, 1],
  ['a host that is still starting is waited for', false, { cordova: {} }, 0],
  ['our own app waits for its host', true, {}, 0],
])('%s', (_, isOwnApp, globals, times) => {
  vi.useFakeTimers();
  for (const [name, value] of Object.entries({ screen: { orientation: {} }, ...globals }))
    vi.stubGlobal(name, value);
  const host = phoneHost({ isOwnApp });
  const [early, late] = [vi.fn(), vi.fn()];
  host.on('ready', early);
  vi.runAllTimers();
  host.on('ready', late);
  vi.runAllTimers();
  expect([early.mock.calls.length, late.mock.calls.length]).toEqual([times, times]);
});
