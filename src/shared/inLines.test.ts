import { expect, test } from 'vitest';

import { inLines, REFUSAL_TIME } from './inLines.ts';

test.each([
  [5, '1.txt is empty.\n2.txt is empty.\n3.txt is empty.\n4.txt is empty.\n5.txt is empty.', 12_000],
  [6, '1.txt (+5) is empty.', REFUSAL_TIME],
])('of %i refused files people read the names, and have the time for it', (count, text, delay) => {
  const notices = Array.from({ length: count }, (_, place) => {
    const name = `${place + 1}.txt`;
    return { name, text: `${name} is empty.` };
  });
  expect(inLines(notices, REFUSAL_TIME)).toEqual({ text, delay });
});
