import { expect, test } from 'vitest';

import { finderOf, hasText } from './searchable.ts';

test.each([
  ['Işıl Yıldız', 'ışıl'],
  ['YILDIZ', 'yıldız'],
  ['İbrahim', 'ibrahim'],
  ['Weißenburger Straße', 'strasse'],
  ['علي كريمي', 'علی کریمی'],
])('%s is found by "%s"', (name, typed) => {
  expect([hasText([name], typed), finderOf(typed)(name)]).toEqual([true, true]);
});
