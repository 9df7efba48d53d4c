/*
 * Checks how a change of screen lengthens, shortens or keeps the list of steps, and when two lists
 * count as the same place.
 */
import { expect, test } from 'vitest';

import { follow, isSamePlace } from './steps.ts';

const LIST = '/instructions';
const EDITOR = '/instructions/edit/1';

test.each([
  ['a first step', [], [LIST, EDITOR], [LIST, EDITOR], 'in'],
  ['the way back', [LIST, EDITOR], [EDITOR, `${LIST}/`], [`${LIST}/`], 'out'],
  ['another tab', [`${LIST}?tab=1`], [`${LIST}?tab=1`, `${LIST}?tab=2`], [`${LIST}?tab=2`], 'again'],
  ['a screen reloaded on its way', [LIST, EDITOR], [EDITOR, '/help'], [LIST, EDITOR, '/help'], 'in'],
])('%s', (_, before, [from = '', to = ''], steps, kind) => {
  expect(follow(before, { from, to })).toEqual({ steps, kind });
});

// No steps and one step both mean the app's first screen. Deeper lists must match in length and in
// last screen, without its query.
test.each([
  [[], [`${LIST}?tab=1`], true],
  [[LIST, EDITOR], [LIST, `${EDITOR}?state=1`], true],
  [[LIST], [LIST, EDITOR], false],
  [[LIST, '/instructions/create'], [LIST, EDITOR], false],
])('a press of Back from %j to %j would show the same: %s', (one, other, isSame) => {
  expect(isSamePlace(one, other)).toBe(isSame);
});
