import { createElement } from 'react';
import { describe, expect, it } from 'vitest';

import { searchRows, sortRows, type CellValue, type Order, type TableRow } from './rules.ts';

const keysOf = (rows: readonly TableRow[]) => rows.map(({ key }) => key).join(' ');

describe('the search', () => {
  const rows: TableRow[] = [
    { key: 'xAB', data: { name: 'Müller', count: 7 } },
    { key: 'p1', data: { name: 'Pump (old)', count: 42 } },
    { key: 'p2', data: { name: 'Slab', count: 1 } },
  ];
  it.each([
    ['', 'xAB p1 p2'],
    ['ab', 'p2'],
    ['42', ''],
    ['.', 'xAB p1 p2'],
    ['^pump|muller$', 'xAB p1'],
    ['(', 'p1'],
    ['(old', 'p1'],
  ])('for "%s" keeps "%s"', (text, kept) => {
    expect(keysOf(searchRows(rows, text))).toBe(kept);
  });
});

describe('the sorting', () => {
  const element = (key?: string) => createElement('b', { key });
  const sort = (values: CellValue[], order: Order) =>
    keysOf(
      sortRows(
        values.map((value, index) => ({ key: String(index), data: { value } })),
        'value',
        order,
      ),
    );

  it.each<[string, CellValue[], string, string]>([
    ['numbers by value', [10, 9, 100], '1 0 2', '2 0 1'],
    ['dates by time', [new Date(2024, 1), new Date(2023, 11), new Date(2024, 0)], '1 2 0', '0 2 1'],
    ['texts letter by letter, capitals first', ['adam', 'Zoe', 'Bea'], '2 1 0', '0 1 2'],
    ['elements by their keys', [element('b'), element('c'), element('a')], '2 0 1', '1 0 2'],
    ['equal values as they came', ['b', 'a', 'b', 'a'], '1 3 0 2', '0 2 1 3'],
    [
      'what is missing before all others',
      [3, undefined, 1, new Date(NaN), 2, ''],
      '1 3 5 2 4 0',
      '0 4 2 1 3 5',
    ],
    ['numbers before texts', [2, '–', 1], '2 0 1', '1 0 2'],
  ])('puts %s', (_, values, ascending, descending) => {
    expect([sort(values, 'asc'), sort(values, 'desc')]).toEqual([ascending, descending]);
  });
});
