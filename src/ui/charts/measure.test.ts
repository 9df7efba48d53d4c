import { expect, it } from 'vitest';

import { breakLines, labelEvery, thinOut, wholeTicks } from './measure.ts';

it.each([
  [0, [0, 1]],
  [1, [0, 1]],
  [5, [0, 1, 2, 3, 4, 5]],
  [23, [0, 5, 10, 15, 20, 25]],
  [1999, [0, 500, 1000, 1500, 2000]],
])('counts up to %d are marked at whole numbers', (top, ticks) => {
  expect(wholeTicks(top, 7)).toEqual(ticks);
});

it('leaves out labels that would touch, and breaks them between words only', () => {
  expect(labelEvery(['1.', '31.'], 40, 12)).toBe(1);
  expect(labelEvery(['1.', '31.'], 10, 12)).toBe(3);
  expect(breakLines('Calls and missed calls', 100, 12)).toEqual(['Calls and', 'missed calls']);
  expect(breakLines('Druckluftkompressorenanlage', 20, 12)).toEqual(['Druckluftkompressorenanlage']);
});

it('keeps of many points what a drawing can show', () => {
  const points = [3, 9, 5, 1, 4, 7, 7, 2].map((value, place) => ({ value, x: place / 5 }));
  expect(thinOut(points, ({ x }) => x).map(({ value }) => value)).toEqual([3, 9, 1, 4, 7, 2]);
});
