// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, describe, expect, it, vi } from 'vitest';

import { ConfirmationDialog } from './ConfirmationDialog.tsx';
import { AgreeDisagreeDialog, InfoDialog } from './QuestionDialog.tsx';

afterEach(cleanup);

const texts = { open: true, title: 'Title', content: 'Text' };
const escape = () => fireEvent.keyDown(screen.getByRole('dialog'), { key: 'Escape' });
const pressBackdrop = () => {
  const backdrop = document.querySelector('.dialog-backdrop')!;
  fireEvent.mouseDown(backdrop);
  fireEvent.click(backdrop);
};

describe('what ends a dialog', () => {
  it('InfoDialog: its button, Escape and the backdrop', () => {
    const close = vi.fn<() => void>();
    render(<InfoDialog {...texts} agreeText="OK" onClose={close} />);
    screen.getByRole('dialog', { name: 'Title', description: 'Text' });
    fireEvent.click(screen.getByRole('button', { name: 'OK' }));
    escape();
    pressBackdrop();
    expect(close).toHaveBeenCalledTimes(3);
  });

  it('AgreeDisagreeDialog: only its two answers', () => {
    const agree = vi.fn<() => void>();
    const disagree = vi.fn<() => void>();
    render(
      <AgreeDisagreeDialog
        {...texts}
        agreeText="Yes"
        disagreeText="No"
        onAgree={agree}
        onDisagree={disagree}
      />,
    );
    escape();
    pressBackdrop();
    expect([agree.mock.calls, disagree.mock.calls]).toEqual([[], []]);
    fireEvent.click(screen.getByRole('button', { name: 'No' }));
    fireEvent.click(screen.getByRole('button', { name: 'Yes' }));
    expect([agree.mock.calls, disagree.mock.calls]).toEqual([[[]], [[]]]);
  });

  it.each([
    { backDropCloseActive: false, closes: 0 },
    { backDropCloseActive: true, closes: 1 },
  ])('ConfirmationDialog: the backdrop only when told so ($backDropCloseActive)', (example) => {
    const close = vi.fn<() => void>();
    render(
      <ConfirmationDialog
        {...texts}
        onClose={close}
        primaryAction={{ title: '', onClick: vi.fn<() => void>() }}
        backDropCloseActive={example.backDropCloseActive}
      />,
    );
    escape();
    pressBackdrop();
    expect(close).toHaveBeenCalledTimes(example.closes);
    // Without a word of its own the action has the usual one, and the second action isn't there.
    expect(screen.getAllByRole('button').map((button) => button.textContent)).toEqual([
      'close',
      'general.popup.confirm.accept',
    ]);
  });
});
