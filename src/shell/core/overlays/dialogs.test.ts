// @vitest-environment happy-dom
import { expect, test } from 'vitest';

import { testShell } from '../../testing.tsx';
import type { DialogOptions } from './dialogs.ts';

test("a sign-out that the server causes closes the person's dialogs, and not the device's", async () => {
  const { shell, receive } = await testShell({ user: { role: 'expert' } });
  const profile = shell.dialogs.show(() => null, {}).catch(() => 'closed');
  void shell.dialogs.show(() => null, {}, { multiple: true, outlastsSignOut: true });
  receive('connection:logout', {});
  expect(await profile).toBe('closed');
  expect(shell.dialogs.open.get()).toHaveLength(1);
});

test('a shared tool that waits for a writer leaves their dialog open, and takes the place of another tool', async () => {
  const { shell } = await testShell({ user: { role: 'expert' } });
  const show = (options: DialogOptions) => void shell.dialogs.show(() => null, {}, options).catch(() => {});
  const chat = { fullscreen: true };
  const file = { isShared: true, waits: true };
  const board = { ...file, plain: true };
  for (const options of [chat, file, board]) show(options);
  expect(shell.dialogs.open.get().map(({ options }) => options)).toEqual([chat, board]);
});

test('the notification centre takes the place of a dialog, but closes no tool that others of the call see, too', async () => {
  const { shell } = await testShell({ user: { role: 'expert' } });
  shell.dialogs.setInCall(true);
  const file = { isShared: true };
  for (const options of [file, { multiple: true }])
    void shell.dialogs.show(() => null, {}, options).catch(() => {});
  shell.broadcasts.send('notification:center:open');
  expect(shell.dialogs.open.get().map(({ options }) => options)).toEqual([file]);
});
