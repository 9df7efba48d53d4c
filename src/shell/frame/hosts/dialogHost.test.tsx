// @vitest-environment happy-dom
import { act, cleanup, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it } from 'vitest';

import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { testShell } from '../../testing.tsx';
import { DialogHost } from './DialogHost.tsx';

const Report = ({ close }: DialogProps) => (
  <DialogFrame isForm title="Report" onClose={close}>
    <input aria-label="What happened?" />
  </DialogFrame>
);
const Board = ({ close }: DialogProps) => (
  <DialogFrame title="Board" onClose={close}>
    {null}
  </DialogFrame>
);

async function start() {
  const { shell, show, enterCall } = await testShell({ features: ['conference'] });
  show(<DialogHost />);
  const open = (content: typeof Report) =>
    act(async () => void shell.dialogs.show(content, {}, { plain: true }).catch(() => {}));
  await open(Report);
  return { shell, enterCall, open, field: () => screen.queryByLabelText<HTMLInputElement>('What happened?') };
}

const closeTop = () =>
  userEvent.click(screen.getAllByRole('button', { name: 'general.button.close' }).at(-1)!);

const isShown = (field: HTMLElement | null) => field !== null && field.closest('[inert]') === null;

afterEach(cleanup);

it("brings back what somebody was writing when another's board, or a call, took its place", async () => {
  const { shell, open, field } = await start();
  await userEvent.type(field()!, 'It leaks');
  await open(Board);
  expect(isShown(field())).toBe(false);
  await closeTop();
  await waitFor(() => expect(isShown(field())).toBe(true));
  expect(field()!.value).toBe('It leaks');

  act(() => shell.dialogs.cancelAll());
  act(() => shell.broadcasts.send('callControl:callEstablished', {} as never));
  await open(Board);
  await closeTop();
  expect(isShown(field())).toBe(false);
  act(() => shell.broadcasts.send('callControl:callEnded', 'callEnded'));
  await waitFor(() => expect(isShown(field())).toBe(true));
});

it('closes a form at once while it is empty, and asks when something was written', async () => {
  const { open, field } = await start();
  await userEvent.keyboard('{Escape}');
  expect(field()).toBeNull();

  await open(Report);
  await userEvent.type(field()!, 'It leaks{Escape}');
  await userEvent.click(await screen.findByRole('button', { name: 'general.button.back' }));
  expect(field()!.value).toBe('It leaks');
  await closeTop();
  await userEvent.click(
    await screen.findByRole('button', { name: 'dialog.filemanager.preview.ariaLabel.closeDialog' }),
  );
  await waitFor(() => expect(field()).toBeNull());
});
