import { expect, it } from 'vitest';

import { isWebAddress, urlify } from './links.ts';

it.each([
  [undefined, []],
  ['no address <b>', [{ text: 'no address <b>' }]],
  [
    'see www.example.com/a, or https://b.example.\nNext',
    [
      { text: 'see ' },
      { text: 'www.example.com/a,', href: 'http://www.example.com/a,' },
      { text: ' or ' },
      { text: 'https://b.example.', href: 'https://b.example.' },
      { text: '\nNext' },
    ],
  ],
  ['javascript:alert(1)', [{ text: 'javascript:alert(1)' }]],
])('%s', (text, parts) => {
  expect(urlify(text)).toEqual(parts);
});

it.each([
  ['https://example.com/hook', true],
  ['localhost:9000/hook', false],
  ['/hook', false],
])('%s is a whole address: %s', (text, isWhole) => {
  expect(isWebAddress(text)).toBe(isWhole);
});
