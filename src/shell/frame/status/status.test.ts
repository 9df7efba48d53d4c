// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest';

import type { Platform } from '../../core/platform.ts';
import { testShell } from '../../testing.tsx';
import { updateFor } from './appDownloads.ts';
import { awaitPermissions } from './awaitPermissions.ts';

afterEach(() => {
  vi.useRealTimers();
});

const stores = {
  macos: '',
  windows: 'w',
  android: 'a',
  androidAPK: 'apk',
  ios: 'i',
  stores: { android: 'https://a.example', ios: 'https://i.example' },
};

it.each([
  [{}, ['w']],
  [{ androidApp: true }, ['https://a.example/store/apps/details?id=a']],
  [{ iOSApp: true }, ['https://i.example/app/i']],
  [{ vuzix: true, androidApp: true }, ['apk']],
])('on %j the update comes from %j', (platform, addresses) => {
  expect(updateFor(stores, platform as Platform).map(({ uri }) => uri)).toEqual(addresses);
});

it('starts anew a second after everything is granted, and says so once', async () => {
  vi.useFakeTimers();
  let isGranted = false;
  const { shell } = await testShell({
    host: { permissions: { areGranted: async () => isGranted, openSettings() {} } },
  });
  const app = {
    trigger: vi.spyOn(shell.app, 'trigger'),
    reload: vi.spyOn(shell.app, 'reload').mockReturnValue(),
  };
  void awaitPermissions(shell, new AbortController().signal);
  await vi.advanceTimersByTimeAsync(1400);
  expect(app.trigger).not.toHaveBeenCalled();
  isGranted = true;
  await vi.advanceTimersByTimeAsync(100);
  expect(app.trigger.mock.calls).toEqual([['permissionsGranted']]);
  expect(app.reload).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(app.reload).toHaveBeenCalledOnce();
});
