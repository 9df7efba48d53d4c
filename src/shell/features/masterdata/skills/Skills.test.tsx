// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';

import { leaveDialog, topmostDialog } from '../../../../ui/dialogs/leaveDialog.ts';
import { DialogHost } from '../../../frame/hosts/DialogHost.tsx';
import { testShell } from '../../../testing.tsx';
import Skills from './Skills.tsx';

afterEach(cleanup);

test('Back leaves a skill that somebody has begun, after a question', async () => {
  const { shell, show } = await testShell({ user: { role: 'expert', hasAdminPrivileges: true } });
  show(
    <>
      <Skills />
      <DialogHost />
    </>,
  );
  fireEvent.click(await screen.findByRole('button', { name: /add/i }));
  const name = await screen.findByRole('textbox', { name: /text\.name/ }, { timeout: 20_000 });
  fireEvent.input(name, { target: { value: 'Presses' } });
  act(() => leaveDialog(topmostDialog(document)!));
  fireEvent.click(await screen.findByRole('button', { name: /closeDialog/ }));
  await act(async () => {});
  expect(shell.dialogs.isOpen()).toBe(false);
});
