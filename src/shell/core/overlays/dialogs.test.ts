// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import { testShell } from '../../testing.tsx';
import { settle } from '../fakes.ts';
import type { Shell } from '../shell.ts';
import type { DialogOptions } from './dialogs.ts';

test("a sign-out that the server causes closes the person's dialogs, and not the device's", async () => {
  const { shell, receive } = await testShell({ user: { role: 'expert' } });
  const profile = shell.dialogs.show(() => null, {}).catch(() => 'closed');
  void shell.dialogs.show(() => null, {}, { multiple: true, outlastsSignOut: true });
  receive('connection:logout', {});
  expect(await profile).toBe('closed');
  expect(shell.dialogs.open.get()).toHaveLength(1);
});

test('the notification centre takes the place of a dialog, but closes no tool that others of the call see, too', async () => {
  const { shell } = await testShell({ user: { role: 'expert' } });
  shell.dialogs.setInCall(true);
  const file: DialogOptions = { kind: 'sharedTool' };
  for (const options of [file, { multiple: true }])
    void shell.dialogs.show(() => null, {}, options).catch(() => {});
  shell.broadcasts.send('notification:center:open');
  expect(shell.dialogs.open.get().map(({ options }) => options)).toEqual([file]);
});

const showPage = ({ feature }: Shell) => feature.open('GET_SERVICE');
const showCentre = ({ broadcasts }: Shell) => broadcasts.send('notification:center:open');
const goBack = ({ router }: Shell) => router.go('DASHBOARD');
test.each<[string, ((shell: Shell) => unknown)[], (shell: Shell) => unknown]>([
  ['a page', [showPage], goBack],
  ['the notification centre', [showCentre], ({ panels }) => panels.close()],
  ['what was chosen there', [showCentre, ({ panels }) => panels.close(), showPage], goBack],
])('a half-filled dialog makes way for %s, and is back afterwards', async (_, steps, leave) => {
  const { shell } = await testShell({ user: { role: 'expert' }, features: ['GET_SERVICE'] });
  const { dialogs } = shell;
  void dialogs.show(() => null, {}).catch(() => {});
  dialogs.setBegun(dialogs.open.get()[0]!.id, true);
  const returns = vi.spyOn(dialogs, 'bringBack');
  for (const step of steps) step(shell);
  await shell.router.settled();
  await settle();
  expect([dialogs.isOpen(), returns.mock.calls]).toEqual([false, []]);
  await leave(shell);
  await expect.poll(dialogs.isOpen).toBe(true);
});
