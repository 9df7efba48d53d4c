import { expect, test } from 'vitest';

import { cardSize, layOutCard } from './labelCard.ts';

const measure = (text: string) => text.length * 100;

test.each([
  ['Check\nthis seal\n\n', 1100, ['Check', 'this seal']],
  ['x'.repeat(70), 6402, ['x'.repeat(63), 'x'.repeat(7)]],
])('the card for %j', (text, inner, rows) => {
  expect(layOutCard(text, measure)).toEqual({ inner, rows });
});

test('no text asks for a larger picture than a browser holds', () => {
  expect(layOutCard('long\n'.repeat(100_000), measure).rows.length).toBeLessThan(50);
});

test.each([
  [1, 0.8],
  [12, 1.2],
  [40, 2],
])('two rows written from %d units away are %d high', (distance, height) => {
  expect(cardSize(layOutCard('a\nb', measure), distance).y).toBeCloseTo(height);
});
