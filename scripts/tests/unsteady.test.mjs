import { expect, test } from 'vitest';

import { filesToRepeat, judge } from './unsteady.mjs';

const held = (file, name = '') => ({ file, name });
const failed = (file, name = '', error = 'first') => ({ file, name, error });

test.each([
  [
    'a story that held the second time has passed, and stands there with its first error',
    [held('a'), failed('a', 'one'), held('a', 'two'), failed('b', 'one')],
    [held('a'), held('a', 'one'), held('a', 'two'), failed('b', 'one', 'second')],
    { passed: 2, failures: [failed('b', 'one')], unsteady: [failed('a', 'one')] },
  ],
  [
    'a file that started only the second time counts with its stories',
    [failed('a')],
    [held('a'), held('a', 'one'), failed('a', 'two')],
    { passed: 1, failures: [failed('a', 'two')], unsteady: [failed('a')] },
  ],
  [
    'a story that no second run reached stays failed',
    [held('a'), failed('a', 'one')],
    [],
    { passed: 0, failures: [failed('a', 'one')], unsteady: [] },
  ],
])('%s', (_, first, second, expected) => {
  expect(judge(first, second)).toEqual(expected);
});

test('a few failed files are played again, each once', () => {
  expect(filesToRepeat([held('a', 'one'), failed('b', 'one'), failed('b', 'two'), failed('c')])).toEqual([
    'b',
    'c',
  ]);
});

test.each([
  ['many failed files', ['a', 'b', 'c', 'd', 'e', 'f'].map((file) => failed(file, 'one'))],
  ['an error without a file', [failed('a', 'one'), failed('')]],
])('%s are no unsteadiness', (_, outcomes) => {
  expect(filesToRepeat(outcomes)).toEqual([]);
});
