// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { CollapsibleFilterList } from './CollapsibleFilterList.tsx';
import { GenericCard } from './GenericCard.tsx';
import { ResponsiveCard } from './ResponsiveCard.tsx';

afterEach(cleanup);

it.each([
  ['default', '300px'],
  [275, '275px'],
  ['275', '275px'],
  ['wide', ''],
  [undefined, ''],
])('GenericCard of the width %j is "%s" wide', (width, expected) => {
  render(<GenericCard title="Pump" width={width} />);
  expect(screen.getByRole('article').style.width).toBe(expected);
});

it('ResponsiveCard turns compact below 768 px, and back', () => {
  const resize = (width: number) =>
    act(() => {
      Object.assign(window, { innerWidth: width });
      window.dispatchEvent(new Event('resize'));
    });
  resize(768);
  render(<ResponsiveCard title="Pump" secondAction="Only when compact" />);
  const isCompact = () => screen.queryByText('Only when compact') !== null;
  const seen = [isCompact()];
  for (const width of [767, 768]) {
    resize(width);
    seen.push(isCompact());
  }
  expect(seen).toEqual([false, true, false]);
});

it('the picture of a ResponsiveCard is no longer fetched when its list has gone', () => {
  const { container, rerender, unmount } = render(<ResponsiveCard image="/old.jpg" />);
  rerender(<ResponsiveCard image="/photo.jpg" />);
  const picture = container.querySelector('img')!;
  expect(picture.getAttribute('src')).toBe('/photo.jpg');
  unmount();
  expect(picture.hasAttribute('src')).toBe(false);
});

it('CollapsibleFilterList shows the entries of open groups, and reports what is pressed', () => {
  const pressed = vi.fn<(name: string) => void>();
  const group = (text: string, open: boolean) => ({
    text,
    open,
    action: () => pressed(text),
    children: [{ text: `${text} entry`, action: () => pressed(`${text} entry`) }],
  });
  const filters = [group('Status', true), group('Language', false)];
  render(<CollapsibleFilterList open filters={filters} />);
  for (const row of screen.getAllByRole('button')) fireEvent.click(row);
  expect(pressed.mock.calls.flat()).toEqual(['Status', 'Status entry', 'Language']);
  cleanup();
  render(<CollapsibleFilterList open={false} filters={filters} />);
  expect(screen.queryAllByRole('button')).toEqual([]);
});
