// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, within } from '@testing-library/react';
import { afterEach, describe, expect, it, vi } from 'vitest';

import { keepBookmarks } from '../hooks/testing.ts';
import { KitContext, plainKit } from '../kit.ts';
import { DataTable, type DataTableProps } from './DataTable.tsx';
import type { TableRow } from './rules.ts';

const setWidth = (width: number) =>
  act(() => {
    Object.assign(window, { innerWidth: width });
    window.dispatchEvent(new Event('resize'));
  });

afterEach(() => {
  cleanup();
  setWidth(1024);
});

const rowsNamed = (...names: string[]): TableRow[] =>
  names.map((name, index) => ({ key: `k${index}`, data: { name, date: new Date(2024, 0, 20 - index) } }));

const twelve = rowsNamed(...'abcdefghijkl');

const table = (props: object = {}) => (
  <DataTable
    {...({
      label: 'Courses',
      headCells: [
        { id: 'name', label: 'Name', sortable: true, mobileProps: { render: true, isTitle: true } },
        { id: 'date', label: 'Date', sortable: true, mobileProps: { render: false } },
      ],
      rows: twelve,
      order: 'asc',
      orderBy: 'name',
      rowsPerPage: 5,
      rowsPerPageOptions: [5, 10],
      showSearchbar: true,
      changeIfMobile: true,
      ...props,
    } as DataTableProps)}
  />
);

const names = () =>
  [...document.querySelectorAll('tbody tr:not(.data-table-filler)')].map(
    (row) => row.children[0]!.textContent,
  );
const filler = () => document.querySelector<HTMLElement>('.data-table-filler')?.style.height;
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name: new RegExp(name) }));

describe('the page', () => {
  it('stays while sorting and when the same rows come with new data, and keeps its height', () => {
    const { rerender } = render(table());
    press('next page');
    press('next page');
    expect([names(), filler()]).toEqual([['k', 'l'], '159px']);
    press('Name');
    expect(names()).toEqual(['b', 'a']);
    press('Name');
    rerender(table({ rows: rowsNamed(...'abcdefghijkz') }));
    expect(names()).toEqual(['k', 'z']);
    rerender(table({ rows: rowsNamed(...'abcdefghijk') }));
    expect(names()).toEqual(['a', 'b', 'c', 'd', 'e']);
  });

  it('is the first after a search, which goes on for new rows', () => {
    const { rerender } = render(table());
    press('next page');
    fireEvent.change(screen.getByRole('searchbox'), { target: { value: '^[akz]$' } });
    expect(names()).toEqual(['a', 'k']);
    rerender(table({ rows: rowsNamed('z', 'y') }));
    expect(names()).toEqual(['z']);
    rerender(table({ rows: [] }));
    expect([names(), filler()]).toEqual([[], '265px']);
  });

  it('has rows also when the search is back, after a window was narrow for a while', () => {
    render(table());
    fireEvent.change(screen.getByRole('searchbox'), { target: { value: '^[akz]$' } });
    setWidth(400);
    press('next page');
    setWidth(1024);
    expect(names()).toEqual(['a', 'k']);
  });
});

it('is found again as it was left, if it has a name', () => {
  const bookmarks = keepBookmarks();
  const open = (props: object) =>
    render(<KitContext value={{ ...plainKit, bookmarks }}>{table(props)}</KitContext>);
  const { unmount } = open({ list: 'courses' });
  fireEvent.change(screen.getByRole('searchbox'), { target: { value: '[a-h]' } });
  press('Name');
  press('next page');
  unmount();
  const again = open({ list: 'courses' });
  expect(names()).toEqual(['c', 'b', 'a']);
  again.unmount();
  const withOtherSizes = open({ list: 'courses', rowsPerPage: 2, rowsPerPageOptions: [2] });
  expect(names()).toEqual(['f', 'e']);
  withOtherSizes.unmount();
  open({});
  expect(names()).toEqual(['a', 'b', 'c', 'd', 'e']);
});

it('selects what the search shows, and leaves the rest as it is', () => {
  const onSelect = vi.fn<(keys: string[]) => void>();
  const selecting = (selected: string[]) => table({ isSelectable: true, selected, onSelect });
  const { rerender } = render(selecting(['k11', 'k0']));
  const all = screen.getByRole<HTMLInputElement>('checkbox', { name: /^Courses/ });
  const state = () => [all.checked, all.indeterminate];
  expect(state()).toEqual([false, true]);
  // The box of a row and the rest of it tell once each.
  fireEvent.click(screen.getByRole('checkbox', { name: 'b' }));
  fireEvent.click(screen.getByText('a'));
  fireEvent.change(screen.getByRole('searchbox'), { target: { value: '^[bc]$' } });
  expect(state()).toEqual([false, false]);
  fireEvent.click(all);
  expect(onSelect.mock.calls.flat()).toEqual([['k11', 'k0', 'k1'], ['k11'], ['k11', 'k0', 'k1', 'k2']]);
  rerender(selecting(['k11', 'k0', 'k1', 'k2']));
  expect(state()).toEqual([true, false]);
  fireEvent.click(all);
  expect(onSelect.mock.lastCall).toEqual([['k11', 'k0']]);
});

it('hands out all rows as they are sorted, with dates as texts, as often as wanted', () => {
  const exported = vi.fn<(...content: unknown[]) => void>();
  render(table({ possibleExportFormats: ['CSV'], exportTableContent: exported, orderBy: 'date' }));
  for (const _ of [1, 2]) {
    press('CSV');
    fireEvent.click(screen.getByRole('menuitem', { name: 'CSV' }));
  }
  const [first, second] = exported.mock.calls;
  expect(first).toEqual(second);
  expect(first!.slice(0, 2)).toEqual(['CSV', 'Courses']);
  const rows = first![3] as TableRow[];
  expect(rows.map(({ data }) => data.name).join('')).toBe('lkjihgfedcba');
  expect(rows[0]!.data.date).toBe(new Date(2024, 0, 9).toLocaleDateString());
});

it('becomes blocks in a narrow window, which has no search and shows all', () => {
  render(table());
  setWidth(768);
  fireEvent.change(screen.getByRole('searchbox'), { target: { value: '^b$' } });
  expect(screen.getByRole('table')).toBeTruthy();
  setWidth(767);
  expect(screen.queryByRole('searchbox')).toBeNull();
  const blocks = within(screen.getByRole('list', { name: 'Courses' })).getAllByRole('listitem');
  expect(blocks.map(({ textContent }) => textContent)).toEqual(['a', 'b', 'c', 'd', 'e']);
});
