import { expect, test } from 'vitest';

import { cardSize, layOutCard, pictureSize } from './labelCard.ts';

const measure = (text: string) => text.length * 100;

test.each([
  ['Check\nthis seal\n\n', 1100, ['Check', 'this seal']],
  ['x'.repeat(70), 6402, ['x'.repeat(63), 'x'.repeat(7)]],
  [`${'x'.repeat(60)} whole words`, 6402, [`${'x'.repeat(60)} `, 'whole words']],
])('the card for %j', (text, inner, rows) => {
  expect(layOutCard(text, measure)).toEqual({ inner, rows });
});

test.each(['long\n'.repeat(100_000), 'W'.repeat(2000), '\n'.repeat(1999) + '.'])(
  'text %# is shown whole up to its limit, in a picture that a phone can hold',
  (text) => {
    const layout = layOutCard(text, measure);
    expect(layout.rows.join('')).toBe(text.slice(0, 2000).replaceAll('\n', ''));
    const { width, height, share } = pictureSize(layout);
    expect(Math.max(width, height) * share).toBeLessThan(8193);
    expect(width * height * share ** 2).toBeLessThan(16_000_000);
  },
);

test.each([
  [1, 0.8],
  [12, 1.2],
  [40, 2],
])('two rows written from %d units away are %d high', (distance, height) => {
  expect(cardSize(layOutCard('a\nb', measure), distance).y).toBeCloseTo(height);
});
