import type { ReactElement, ReactNode } from 'react';

import { finderOf } from '../../shared/rules/searchable.ts';

/** How a column shows in the blocks that narrow windows have in place of lines. */
interface MobileProps {
  render: boolean;
  /** Bold, on a line of its own. */
  isTitle?: boolean;
  /** A symbol of the icon font, before the value. */
  icon?: string;
  /** The value may share its line with others. */
  wrap?: boolean;
}

export interface HeadCell {
  /** The field of every row's data that the column shows and sorts by. */
  id: string;
  label: string;
  align?: 'inherit' | 'left' | 'center' | 'right' | 'justify';
  disablePadding?: boolean;
  sortable?: boolean;
  /** Holds elements, such as buttons, rather than text. */
  jsx?: boolean;
  mobileProps?: MobileProps;
}

export type CellValue = ReactNode | Date;

export interface TableRow {
  /** Unique in the table. */
  key: string;
  data: Record<string, CellValue>;
}

export type Order = 'asc' | 'desc';

// A plain loop is ten times faster on the first key press, which still finds it uncompiled.
function answers({ data }: TableRow, isFound: (text: string) => boolean): boolean {
  for (const id in data) {
    const value = data[id];
    if (typeof value === 'string' && isFound(value)) return true;
  }
  return false;
}

/** The rows in which any text answers to the search. Their keys are ids that nobody sees. */
export function searchRows(rows: readonly TableRow[], searchText: string): readonly TableRow[] {
  if (searchText === '') return rows;
  const isFound = finderOf(searchText);
  return rows.filter((row) => answers(row, isFound));
}

const isElement = (value: CellValue): value is ReactElement =>
  typeof value === 'object' && value !== null && 'key' in value;

/** What a value is compared by; what has none (an empty cell, a date that is none) is null. */
function comparable(value: CellValue): number | string | null {
  if (value instanceof Date) return comparable(value.getTime());
  if (isElement(value)) return value.key;
  if (typeof value === 'number') return Number.isNaN(value) ? null : value;
  return typeof value === 'string' && value !== '' ? value : null;
}

/** Nothing is the smallest, and numbers come before texts: one order for columns that mix them, too. */
function compare(a: number | string | null, b: number | string | null): number {
  if (a === b) return 0;
  if (a === null) return -1;
  if (b === null) return 1;
  if (typeof a !== typeof b) return typeof a === 'number' ? -1 : 1;
  return a < b ? -1 : 1;
}

/** Numbers and dates by value, texts letter by letter; equal rows keep their order in both directions. */
export function sortRows(rows: readonly TableRow[], orderBy: string, order: Order): readonly TableRow[] {
  const sign = order === 'asc' ? 1 : -1;
  const entries = rows.map((row) => ({ row, value: comparable(row.data[orderBy]) }));
  entries.sort((a, b) => sign * compare(a.value, b.value));
  return entries.map(({ row }) => row);
}

export const haveSameKeys = (a: readonly TableRow[], b: readonly TableRow[]): boolean =>
  a.length === b.length && a.every(({ key }, position) => key === b[position]!.key);

/** Rows as they are handed out: dates as the texts that the table shows. */
export const writeDates = (rows: readonly TableRow[], dateToString: (date: Date) => string): TableRow[] =>
  rows.map(({ key, data }) => ({
    key,
    data: Object.fromEntries(
      Object.entries(data).map(([id, value]) => [id, value instanceof Date ? dateToString(value) : value]),
    ),
  }));
