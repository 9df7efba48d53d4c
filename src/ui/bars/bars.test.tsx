// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { SearchBar } from '../inputs/SearchBar.tsx';
import { KitContext, plainKit } from '../kit.ts';
import { FloatingActionBar } from './FloatingActionBar.tsx';
import { GenericButton } from './GenericButton.tsx';

afterEach(cleanup);

it('FloatingActionBar is there only with actions', () => {
  const { container, rerender } = render(<FloatingActionBar left={[]} />);
  expect(container.childElementCount).toBe(0);
  rerender(<FloatingActionBar right={[<button key="a">Next</button>]} />);
  expect(screen.getByRole('button').parentElement).toBe(
    container.querySelector('.floating-action-row')!.lastChild,
  );
});

it('SearchBar reports the whole text without the blank of a phone keyboard, and the empty one from its button', () => {
  const change = vi.fn<(text: string) => void>();
  const { rerender } = render(<SearchBar value="" onChange={change} />);
  expect(screen.queryByRole('button')).toBeNull();
  const field = screen.getByRole<HTMLInputElement>('searchbox');
  fireEvent.change(field, { target: { value: 'pump ' } });
  rerender(<SearchBar value="pump" onChange={change} />);
  expect(field.value).toBe('pump ');
  fireEvent.click(screen.getByRole('button'));
  expect(change.mock.calls).toEqual([['pump'], ['']]);
});

it("a phone's search key puts its keyboard away, unless it confirms a word; at a desk the field keeps the focus", () => {
  const hasFocusAfter = (isMobile: boolean, press: object) => {
    const { unmount } = render(
      <KitContext value={{ ...plainKit, isMobile }}>
        <SearchBar value="" onChange={() => {}} />
      </KitContext>,
    );
    const field = screen.getByRole('searchbox');
    field.focus();
    fireEvent.keyDown(field, { key: 'Enter', ...press });
    const hasFocus = document.activeElement === field;
    unmount();
    return hasFocus;
  };
  expect([
    hasFocusAfter(true, {}),
    hasFocusAfter(true, { isComposing: true }),
    hasFocusAfter(false, {}),
  ]).toEqual([false, true, true]);
});

it('GenericButton looks primary when its type is not known', () => {
  render(<GenericButton type={'odd' as 'note'} text="Go" onClick={() => {}} />);
  expect(screen.getByRole('button', { name: 'Go' }).classList).toContain('primary-button');
});
