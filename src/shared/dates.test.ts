import { expect, it } from 'vitest';

import { writeDate, writeDateAndTime } from './dates.ts';

const start = new Date(2024, 3, 5, 14, 30);
const nonsense = new Date('soon');

it.each([
  ['en', '5 April 2024'],
  ['de', '5. April 2024'],
  ['cn', '2024年4月5日'],
])('writes a day in %s', (language, text) => {
  expect(writeDate(start, language)).toBe(text);
});

it('names the day of a span once', () => {
  expect(writeDateAndTime(start, 'en', new Date(2024, 3, 5, 15))).toMatch(/^5 April 2024\D+14:30\D+15:00$/);
});

it('leaves out what is no date', () => {
  expect(writeDate(nonsense, 'en')).toBe('');
  expect(writeDateAndTime(nonsense, 'en')).toBe('');
  expect(writeDateAndTime(start, 'en', nonsense)).toMatch(/^5 April 2024\D+14:30$/);
});
