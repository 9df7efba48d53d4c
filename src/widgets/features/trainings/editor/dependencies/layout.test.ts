import { expect, test } from 'vitest';

import { layOut } from './layout.ts';

const node = (id: string, parentIds: string[] = []) => ({
  id,
  parentIds,
  label: id,
  legendLabel: id,
  highlight: false,
});

test('a course lies below all that it needs, and no two cover each other', () => {
  const ids = Array.from({ length: 50 }, (_, place) => `${place}`);
  const { nodes, edges } = layOut(
    ids.map((id, place) => node(id, place > 2 ? [`${place >> 1}`, `${place - 3}`] : [])),
  );
  expect(edges.filter(({ source, target }) => target.y - source.y < 60)).toEqual([]);
  expect(new Set(nodes.map(({ x, y }) => `${x} ${y}`)).size).toBe(50);
});

test('a stored circle is drawn, and what is not listed is left out', () => {
  const { edges } = layOut([node('A', ['B', 'gone']), node('B', ['C']), node('C', ['A', 'C'])]);
  expect(edges.map(({ source, target }) => source.id + target.id).toSorted()).toEqual(['AC', 'BA', 'CB']);
});
