/*
 * Checks that leaving goes from the top down: an open dialog before the one below it, and a
 * dropped-down list before the dialog that holds its field. The dialogs are rendered with
 * callbacks that record their calls, and the records show what was asked to close and in which
 * order.
 */
import MenuItem from '@mui/material/MenuItem';
import Select from '@mui/material/Select';
// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, expect, it, vi } from 'vitest';

import { ConfirmationDialog } from './ConfirmationDialog.tsx';
import { closeLists, leaveDialog, topmostDialog } from './leaveDialog.ts';
import { InfoDialog } from './QuestionDialog.tsx';

afterEach(cleanup);

const texts = { open: true, title: 'Title', content: 'Text' };
const leave = () => act(() => leaveDialog(topmostDialog(document)!));

const withCloseButton = (onClose: () => void, content: ReactNode = 'Text') => (
  <ConfirmationDialog
    {...texts}
    content={content}
    onClose={onClose}
    primaryAction={{ title: '', onClick() {} }}
  />
);

it('leaves the topmost dialog that is open, by its close button or else by Escape', () => {
  const closed: string[] = [];
  const both = (open: boolean) => (
    <>
      {withCloseButton(() => closed.push('below'))}
      <InfoDialog {...texts} open={open} agreeText="OK" onClose={() => closed.push('above')} />
    </>
  );
  // Both callbacks only record, so the upper dialog stays open until the rerender passes `open` as
  // false; then the second call meets the lower one.
  const { rerender } = render(both(true));
  leave();
  rerender(both(false));
  leave();
  expect(closed).toEqual(['above', 'below']);
});

it.each([
  ['on the way out', leave],
  ['for a question', () => act(() => closeLists(document))],
])('closes a list that has dropped down, and keeps its dialog: %s', (_, close) => {
  const closeDialog = vi.fn<() => void>();
  const closeList = vi.fn<() => void>();
  const choice = (
    <Select value="one" onClose={closeList}>
      <MenuItem value="one">One</MenuItem>
    </Select>
  );
  render(withCloseButton(closeDialog, choice));
  // A Material UI select drops its list down on mousedown; a click event alone would not open it.
  fireEvent.mouseDown(screen.getByRole('combobox'));
  close();
  expect([closeList.mock.calls.length, closeDialog.mock.calls.length]).toEqual([1, 0]);
});
