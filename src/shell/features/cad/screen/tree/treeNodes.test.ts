import { expect, test } from 'vitest';

import { labelOf } from '../../scene/testing.ts';
import { growTree, openRows } from './treeNodes.ts';

const outline = (...paths: string[][]) =>
  openRows(
    growTree(paths.map((path, meshNumber) => ({ meshNumber, name: 'part', label: labelOf(...path) }))),
    new Set(),
  ).map(({ level, text, objMeshNumbers }) => `${level} ${text} ${objMeshNumbers.join()}`);

test('parts gather below their groups, in whatever order they come', () => {
  expect(outline(['A', 'B'], ['A', 'C'], ['A', 'B'])).toEqual([
    '1 root 0,1,2',
    '2 A 0,1,2',
    '3 B 0,2',
    '4 part 0',
    '4 part 2',
    '3 C 1',
    '4 part 1',
  ]);
});

test('paths that spell alike, and a group named like a part, stay apart', () => {
  expect(outline(['A', 'B', 'X'], ['AB', 'X']).filter((row) => row.includes('X'))).toEqual([
    '4 X 0',
    '3 X 1',
  ]);
  expect(outline([], ['part'])).toEqual(['1 root 0,1', '2 part 0', '2 part 1', '3 part 1']);
});
