import { expect, test } from 'vitest';

import { isModestJson } from './json.ts';

test.each([
  ['a long text full of brackets and quotes', JSON.stringify(['\\', '"[{,'.repeat(100_000)]), true],
  ['thousands of records', JSON.stringify(Array.from({ length: 5000 }, () => ({ x: 1, y: 2 }))), true],
  ['too many values', JSON.stringify(['\\', ...Array.from({ length: 60_000 }, () => 0)]), false],
  ['too deep a nesting', `${']'.repeat(100)}${'['.repeat(100)}`, false],
])('%s', (_, text, isModest) => {
  expect(isModestJson(Buffer.from(text))).toBe(isModest);
});
