/*
 * Checks the helpers that place labels and thin out points, with small inputs whose results can be
 * worked out by hand.
 */
import { scaleTime } from 'd3-scale';
import { expect, it } from 'vitest';

import { breakLines, keepApart, labelEvery, thinOut, wholeTicks } from './measure.ts';

it.each([
  [0, [0, 1]],
  [1, [0, 1]],
  [5, [0, 1, 2, 3, 4, 5]],
  [23, [0, 5, 10, 15, 20, 25]],
  [1999, [0, 500, 1000, 1500, 2000]],
])('counts up to %d are marked at whole numbers', (top, ticks) => {
  // For 23 the rough step 23 / 6 goes up to 5, and five steps reach 25.
  expect(wholeTicks(top, 7)).toEqual(ticks);
});

it('leaves out labels that would touch, and breaks them between words only', () => {
  expect(labelEvery(['1.', '31.'], 40, 12)).toBe(1);
  expect(labelEvery(['1.', '31.'], 10, 12)).toBe(3);
  expect(breakLines('Calls and missed calls', 100, 12)).toEqual(['Calls and', 'missed calls']);
  expect(breakLines('Druckluftkompressorenanlage', 20, 12)).toEqual(['Druckluftkompressorenanlage']);
});

it('keeps the dates of a month apart, also where the next one begins', () => {
  // Months count from 0, so this begins on 29 November; 30 days get about 37 px each, too little
  // for dates two days apart.
  const across = scaleTime([new Date(2026, 10, 29), new Date(2026, 11, 29)], [0, 1100]);
  const places = keepApart(
    across.ticks(11).map((date) => ({ at: across(date) })),
    100,
  ).map(({ at }) => at);
  expect(places.length).toBeGreaterThan(5);
  expect(Math.min(...places.slice(1).map((at, place) => at - places[place]!))).toBeGreaterThanOrEqual(100);
});

it('keeps of many points what a drawing can show', () => {
  // The first five points share a column, which drops the 5; in the second one the first 7 is both
  // start and highest.
  const points = [3, 9, 5, 1, 4, 7, 7, 2].map((value, place) => ({ value, x: place / 5 }));
  expect(thinOut(points, ({ x }) => x).map(({ value }) => value)).toEqual([3, 9, 1, 4, 7, 2]);
});
