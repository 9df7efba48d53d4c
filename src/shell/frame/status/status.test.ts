// @vitest-environment happy-dom
import { act, cleanup, screen } from '@testing-library/react';
import { createElement } from 'react';
import { afterEach, expect, it, vi } from 'vitest';

import { IN_CALL } from '../../core/connection.ts';
import { settle } from '../../core/fakes.ts';
import type { Platform } from '../../core/platform.ts';
import { testShell } from '../../testing.tsx';
import { updateFor } from './appDownloads.ts';
import { awaitPermissions } from './awaitPermissions.ts';
import BrowserNotSupported from './BrowserNotSupported.tsx';
import OtherInstanceLoggedIn from './OtherInstanceLoggedIn.tsx';
import UpdateRequired from './UpdateRequired.tsx';

afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.restoreAllMocks();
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

it.each([
  ['in a browser a reload brings the newer client, also where there is an app', {}, 1],
  ['an app is replaced by its newer one', { desktopApp: true }, 0],
])('%s', async (_, platform, reloads) => {
  const { shell, show } = await testShell({ platform });
  shell.storage.app.windows = 'https://apps.example/setup';
  show(createElement(UpdateRequired));
  expect(screen.getByRole('link').getAttribute('href')).toBe('https://apps.example/setup');
  const name = 'views.otherInstanceLoggedIn.button.reloadApplication';
  expect(screen.queryAllByRole('button', { name })).toHaveLength(reloads);
});

it.each([
  ['', []],
  [
    'org.example.app',
    ['views.browserNotSupported.text.pleaseUseMobileApp', 'app.label.alreadyInstalled', 'app.label.start'],
  ],
])(
  'in another browser of a phone, the app "%s" is offered as far as there is one',
  async (android, words) => {
    const { shell, show } = await testShell({ platform: { android: true } });
    Object.assign(shell.storage.app, { android, ios: '' });
    show(createElement(BrowserNotSupported));
    const seen = screen.queryAllByText(/^app.label.(alreadyInstalled|start)$|MobileApp$/);
    expect(seen.map(({ textContent }) => textContent)).toEqual(words);
  },
);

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

it('a window that rests before it knows who is signed in then offers to sign out, until it is reloaded', async () => {
  const { shell, show } = await testShell();
  show(createElement(OtherInstanceLoggedIn));
  const signOut = () => screen.queryAllByRole('button', { name: 'views.shell.button.logout' }).length;
  const seen = [signOut()];
  for (const user of [{ role: 'expert' as const }, {}]) {
    act(() => shell.auth.setCurrentUser(user));
    seen.push(signOut());
  }
  expect(seen).toEqual([0, 1, 1]);
});

it('"Reload" in a window that rests beside a call ends that only after a yes', async () => {
  const { shell, show } = await testShell();
  const reload = vi.spyOn(location, 'reload').mockReturnValue();
  const query = async () => ({ held: [{ name: IN_CALL }] });
  vi.spyOn(navigator, 'locks', 'get').mockReturnValue({ query } as LockManager);
  show(createElement(OtherInstanceLoggedIn));
  const press = () =>
    screen.getByRole('button', { name: 'views.otherInstanceLoggedIn.button.reloadApplication' }).click();
  const ask = vi.spyOn(shell.dialogs, 'show').mockRejectedValueOnce(undefined).mockResolvedValueOnce(true);
  press();
  await vi.waitFor(() => expect(ask).toHaveBeenCalledOnce());
  await settle();
  expect(reload).not.toHaveBeenCalled();
  press();
  await vi.waitFor(() => expect(reload).toHaveBeenCalledOnce());
});
