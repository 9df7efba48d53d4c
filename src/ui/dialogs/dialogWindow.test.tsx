// @vitest-environment happy-dom
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import ThemeProvider from '@mui/system/ThemeProvider';
import { cleanup, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { use, useLayoutEffect } from 'react';
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';

import { buildTheme } from '../theme/buildTheme.ts';
import { DialogBar } from './DialogBar.tsx';
import { DialogWindow, type CloseReason } from './DialogWindow.tsx';
import { InfoDialog } from './QuestionDialog.tsx';
import { SetModal } from './setModal.ts';

afterEach(cleanup);

const button = (name: string) => screen.getByRole('button', { name, hidden: true });

function openWindow() {
  const onClose = vi.fn<(reason: CloseReason) => void>();
  render(<button type="button">Page</button>);
  button('Page').focus();
  const { unmount } = render(
    <DialogWindow onClose={onClose}>
      <DialogBar title="Devices" />
      <button type="button">Refresh</button>
      <button type="button">Save</button>
      <button type="button" disabled>
        Never
      </button>
    </DialogWindow>,
  );
  return { onClose, unmount };
}

it('takes the focus, keeps it inside, and gives it back', async () => {
  const { unmount } = openWindow();
  const dialog = screen.getByRole('dialog', { name: 'Devices' });
  expect(document.activeElement).toBe(dialog);

  for (const [shift, name] of [
    [true, 'Save'],
    [false, 'Refresh'],
    [true, 'Save'],
    [true, 'Refresh'],
  ] as const) {
    await userEvent.tab({ shift });
    expect(document.activeElement).toBe(button(name));
  }
  button('Page').focus();
  expect(document.activeElement).toBe(dialog);

  unmount();
  expect(document.activeElement).toBe(button('Page'));
});

it('leaves the page hidden until the last window has gone, whichever closes first', async () => {
  const page = document.body.appendChild(document.createElement('main'));
  onTestFinished(() => page.remove());
  const windows = ['Devices', 'Question'].map((title) =>
    render(
      <DialogWindow>
        <DialogBar title={title} />
      </DialogWindow>,
    ),
  );
  const state = () => [page.getAttribute('aria-hidden'), document.documentElement.style.scrollbarGutter];
  await waitFor(() => expect(state()).toEqual(['true', 'stable']));
  const lower = document.querySelector('.dialog-window')!;
  await waitFor(() => expect(lower.getAttribute('aria-hidden')).toBe('true'));
  windows[0]!.unmount();
  expect(state()).toEqual(['true', 'stable']);
  windows[1]!.unmount();
  expect(state()).toEqual([null, '']);
});

it('where keys alone lead, gives the focus back, but not to what ends a call', () => {
  const { classList } = document.documentElement;
  classList.add('vuzix');
  onTestFinished(() => classList.remove('vuzix'));
  const { unmount } = openWindow();
  unmount();
  expect(document.activeElement).toBe(button('Page'));
  button('Page').setAttribute('vuzix-by-step', 'true');
  render(<DialogWindow>Document</DialogWindow>).unmount();
  expect(document.activeElement).not.toBe(button('Page'));
});

it('opens above a menu that stays, takes the focus from it, and gives it back to the button of one that closes', () => {
  const Page = ({ isMenuOpen, isAsked }: Record<'isMenuOpen' | 'isAsked', boolean>) => (
    <ThemeProvider theme={buildTheme()}>
      <button type="button">More</button>
      <Menu open={isMenuOpen} transitionDuration={0}>
        <MenuItem>Delete</MenuItem>
      </Menu>
      {isAsked && <DialogWindow>Sure?</DialogWindow>}
    </ThemeProvider>
  );
  const { rerender } = render(<Page isMenuOpen={false} isAsked={false} />);
  button('More').focus();
  rerender(<Page isMenuOpen isAsked={false} />);
  expect(document.activeElement?.textContent).toBe('Delete');
  rerender(<Page isMenuOpen isAsked />);
  expect(document.activeElement?.textContent).toBe('Sure?');
  rerender(<Page isMenuOpen isAsked={false} />);
  expect(document.activeElement?.textContent).toBe('Delete');

  rerender(<Page isMenuOpen={false} isAsked />);
  expect(document.activeElement?.textContent).toBe('Sure?');
  rerender(<Page isMenuOpen={false} isAsked={false} />);
  expect(document.activeElement).toBe(button('More'));
});

it('hears Escape although the control that had the focus has gone', async () => {
  const { onClose } = openWindow();
  button('Save').focus();
  button('Save').remove();
  await waitFor(() => expect(document.activeElement).toBe(screen.getByRole('dialog')));
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledWith('escapeKeyDown');
});

it('leaves the focus with whoever writes in the page beside it', () => {
  function Beside() {
    const setModal = use(SetModal);
    useLayoutEffect(() => setModal(false), [setModal]);
    return 'Board';
  }
  render(<textarea aria-label="Chat" />);
  const field = screen.getByRole('textbox');
  field.focus();
  const { unmount } = render(
    <DialogWindow onClose={() => {}}>
      <Beside />
    </DialogWindow>,
  );
  expect(document.activeElement).toBe(field);
  unmount();
  expect(document.activeElement).toBe(field);
});

it('leaves the focus alone while a dialog of the page around covers its frame', () => {
  const around = document.implementation.createHTMLDocument();
  around.body.innerHTML = '<iframe></iframe><dialog aria-modal="true"></dialog>';
  vi.stubGlobal('frameElement', around.querySelector('iframe'));
  onTestFinished(() => void vi.unstubAllGlobals());
  const focus = vi.spyOn(HTMLElement.prototype, 'focus');
  onTestFinished(() => focus.mockRestore());
  const { unmount } = render(<DialogWindow>Tara has lost the connection.</DialogWindow>);
  unmount();
  expect(focus).not.toHaveBeenCalled();
});

it('tells of Escape and of a press beside it, but not of one inside', async () => {
  const { onClose } = openWindow();
  await userEvent.click(button('Save'));
  await userEvent.click(document.querySelector('.dialog-backdrop')!);
  await userEvent.keyboard('{Escape}');
  expect(onClose.mock.calls).toEqual([['backdropClick'], ['escapeKeyDown']]);
});

it('leaves focus and Escape to a dialog that opens above it', async () => {
  const { onClose } = openWindow();
  const closeAbove = vi.fn<() => void>();
  render(<InfoDialog open title="Hint" content="Low power" agreeText="OK" onClose={closeAbove} />);
  expect(document.activeElement).toBe(button('OK'));
  await userEvent.keyboard('{Escape}');
  expect(closeAbove).toHaveBeenCalledOnce();
  expect(onClose).not.toHaveBeenCalled();
});
