// @vitest-environment happy-dom
import { expect, test } from 'vitest';

import { testShell } from '../../testing.tsx';

test("a sign-out that the server causes closes the person's dialogs, and not the device's", async () => {
  const { shell, receive } = await testShell({ user: { role: 'expert' } });
  const profile = shell.dialogs.show(() => null, {}).catch(() => 'closed');
  void shell.dialogs.show(() => null, {}, { multiple: true, outlastsSignOut: true });
  receive('connection:logout', {});
  expect(await profile).toBe('closed');
  expect(shell.dialogs.open.get()).toHaveLength(1);
});
