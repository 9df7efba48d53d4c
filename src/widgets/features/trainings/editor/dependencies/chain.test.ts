import { expect, test } from 'vitest';

import { chainOf, circleThrough, dependentsOf, offeredTo } from './chain.ts';
import { DirectedGraph } from './DirectedGraph.ts';

/** "X: E V" is a course X that needs E and V. */
const read = (text: string) =>
  text.split(', ').map((course) => {
    const [_id = '', dependencies = ''] = course.split(':');
    return { _id, title: { en: _id }, dependencies: dependencies.split(' ').filter(Boolean) };
  });

function edit(id: string, courses: ReturnType<typeof read>, needed?: string) {
  const stored = courses.find(({ _id }) => _id === id);
  return { id, title: { en: id }, dependencies: needed?.split(' ') ?? stored?.dependencies ?? [] };
}

const idsOf = (courses: { _id: string }[]) => courses.map(({ _id }) => _id).join(' ');

test('a walk down tells what is needed in the order of discovery', () => {
  const graph = new DirectedGraph([
    ['A', ['B', 'C']],
    ['B', ['D']],
    ['C', ['E']],
  ]);
  expect(graph.getAllDependencies('A')).toEqual(['B', 'C', 'E', 'D']);
});

test.each<[courses: string, edited: string, needed: string, circle: string | undefined]>([
  ['A:, B:', 'this', 'A B', undefined],
  ['A: B, B:, C: A', 'B', 'C', 'C'],
  ['E:, X: E, Y: E, Z: X', 'E', 'Z', 'Z'],
  ['E:, X: E, Y: E, Z: X', 'E', 'Z X', 'X'],
  ['E:, X: E, Y: Z, Z: Y X', 'E', 'Q', undefined],
  ['E: E', 'E', 'E', 'E'],
])('among %s, %s may need %s unless a circle closes', (text, id, needed, circle) => {
  const courses = read(text);
  expect(circleThrough(edit(id, courses, needed), courses)).toBe(circle);
});

test.each<[courses: string, edited: string, dependents: string, offered: string]>([
  ['A: B, B:, C: A', 'B', 'A', 'C'],
  ['A: B, B:, C: A', 'this', '', 'A B C'],
  // A course that was stored in a circle must still open.
  ['A: B, B: A, C: C', 'B', 'A', 'A C'],
  ['C: C', 'C', '', 'C'],
])('among %s, %s is needed by "%s" and is offered "%s"', (text, id, dependents, offered) => {
  const courses = read(text);
  const edited = edit(id, courses);
  expect([idsOf(dependentsOf(edited, courses)), idsOf(offeredTo(edited, courses))]).toEqual([
    dependents,
    offered,
  ]);
});

test.each<[courses: string, edited: string, needed: string | undefined, chain: string]>([
  ['D:, E: D, W:, X: E V, Y: E, V:, Z: Y', 'E', undefined, 'D E* X Y V Z'],
  ['A: B, B:, W:', 'this', 'A', 'A B this*'],
  ['A:, B: A', 'A', undefined, 'A* B'],
  ['A: C, B: A, C: B, E: gone', 'A', undefined, 'A* B C'],
])('among %s, the chain of %s needing %s is drawn as %s', (text, id, needed, chain) => {
  const courses = read(text);
  const nodes = chainOf(edit(id, courses, needed), courses, ({ en = '' }) => en);
  expect(nodes.map(({ legendLabel, highlight }) => legendLabel + (highlight ? '*' : '')).join(' ')).toBe(
    chain,
  );
});

test('a ladder of forks that rejoin is walked in no time', () => {
  const ladder = Array.from({ length: 200 }, (_, step) => ({
    _id: `${step}`,
    dependencies: step < 2 ? [] : [`${step - 1}`, `${step - 2}`],
  }));
  expect(circleThrough({ id: '0', dependencies: ['199'] }, ladder)).toBe('199');
});
