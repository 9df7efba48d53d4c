import { expect, it } from 'vitest';

import { newestLines } from './newestLines.ts';

it('leaves out the oldest lines of a long log', () => {
  expect(newestLines(['aaa', 'bb', 'c'], 3)).toEqual(['bb', 'c']);
  expect(newestLines(['aaa'], 3)).toEqual(['aaa']);
});
