// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { use, useLayoutEffect } from 'react';
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';

import { DialogBar } from './DialogBar.tsx';
import { PlainWindow, type CloseReason } from './PlainWindow.tsx';
import { InfoDialog } from './QuestionDialog.tsx';
import { SetModal } from './setModal.ts';

afterEach(cleanup);

/**
 * With `hidden` the query also finds buttons outside the accessibility tree, so the page's button
 * can be looked up while a window covers it.
 */
const button = (name: string) => screen.getByRole('button', { name, hidden: true });

/**
 * Page and window are rendered apart, so that `unmount` takes away the window alone and the page's
 * button is still there to get the focus back. It must have the focus before the window is drawn,
 * since an opener is noted at the first draw.
 */
function openWindow() {
  const onClose = vi.fn<(reason: CloseReason) => void>();
  render(<button type="button">Page</button>);
  button('Page').focus();
  const { unmount } = render(
    <PlainWindow onClose={onClose}>
      <DialogBar title="Devices" />
      <button type="button">Refresh</button>
      <button type="button">Save</button>
      <button type="button" disabled>
        Never
      </button>
    </PlainWindow>,
  );
  return { onClose, unmount };
}

it('takes the focus, keeps it inside, and gives it back', async () => {
  const { unmount } = openWindow();
  const dialog = screen.getByRole('dialog', { name: 'Devices' });
  expect(document.activeElement).toBe(dialog);

  // Back from the dialog itself leads to Save, the last stop because the disabled button is none;
  // forward from there wraps to Refresh, back wraps to Save again, and one more step back is an
  // ordinary move to Refresh.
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

it.each([
  ['plain window', () => <PlainWindow onClose={() => {}}>Document</PlainWindow>],
  ['dialog', () => <InfoDialog open title="Hint" content="Low power" agreeText="OK" onClose={() => {}} />],
])('where keys alone lead, a %s gives the focus back, but not to what ends a call', (_, window) => {
  // The class stands on the root element, which `cleanup` doesn't touch, so it has to be taken off
  // even when the test fails.
  const { classList } = document.documentElement;
  classList.add('vuzix');
  onTestFinished(() => classList.remove('vuzix'));
  render(<button type="button">Page</button>);
  button('Page').focus();
  render(window()).unmount();
  expect(document.activeElement).toBe(button('Page'));
  button('Page').setAttribute('vuzix-by-step', 'true');
  render(window()).unmount();
  expect(document.activeElement).not.toBe(button('Page'));
});

it('leaves the focus with whoever writes in the page beside it', () => {
  function Beside() {
    const setModal = use(SetModal);
    // A layout effect runs before passive effects such as the one in `useFocusInside`, so the
    // window already shares the page when it would otherwise take the focus.
    useLayoutEffect(() => setModal(false), [setModal]);
    return 'Board';
  }
  render(<textarea aria-label="Chat" />);
  const field = screen.getByRole('textbox');
  field.focus();
  const { unmount } = render(
    <PlainWindow onClose={() => {}}>
      <Beside />
    </PlainWindow>,
  );
  expect(document.activeElement).toBe(field);
  unmount();
  expect(document.activeElement).toBe(field);
});

it('tells of Escape and of a press beside it, but not of one inside', async () => {
  const { onClose } = openWindow();
  await userEvent.click(button('Save'));
  await userEvent.click(document.querySelector('.plain-window-backdrop')!);
  await userEvent.keyboard('{Escape}');
  // The exact list also proves that the click on Save told nothing. Escape can follow the backdrop
  // press because the callback only records and the window stays.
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
