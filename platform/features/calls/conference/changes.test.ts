/*
 * Checks what `changes` reports between two small nested states: nothing for equal content, the
 * exact path of one changed or added field, and the whole list or record once something was
 * removed from it.
 */
import { expect, test } from 'vitest';

import { changes } from './changes.ts';

const before = {
  area: {
    people: [
      { id: 'a', muted: false },
      { id: 'b', muted: false },
    ],
    open: true,
  },
  notes: {},
};
const { area } = before;

// The clone shares no objects with `before`, so equality has to be found field by field.
test.each([
  ['nothing', structuredClone(before), []],
  [
    'one field deep in a list',
    { ...before, area: { ...area, people: [area.people[0], { id: 'b', muted: true }] } },
    [{ path: 'area.people.1.muted', value: true }],
  ],
  [
    'a shorter list',
    { ...before, area: { ...area, people: [area.people[1]] } },
    [{ path: 'area.people', value: [{ id: 'b', muted: false }] }],
  ],
  ['a new field', { ...before, notes: { title: 'Pump' } }, [{ path: 'notes.title', value: 'Pump' }]],
  [
    'a lost field',
    { ...before, area: { people: area.people } },
    [{ path: 'area', value: { people: area.people } }],
  ],
])('tells of %s', (_, after, expected) => {
  expect(changes(before, after)).toEqual(expected);
});
