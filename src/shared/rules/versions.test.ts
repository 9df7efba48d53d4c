import { expect, test } from 'vitest';

import { conflictsBetween } from './conflicts.ts';
import { holds, isSame, merge } from './versions.ts';

const step = (id: string, en: string, de = '') => ({ id, title: { en, de }, range: [1, 4] });
const base = {
  title: { en: 'Filter', de: '' },
  steps: [step('a', 'Open'), step('b', 'Pull'), step('c', 'Close')],
  tags: ['pump', 'hall'],
  rate: { active: false, percent: 70 },
};

test('a server may add to what was sent, and leave nothing out', () => {
  const stored = { ...base, _id: '1', steps: base.steps.map((one) => ({ ...one, _id: one.id })) };
  expect(holds(stored, { ...base, note: undefined })).toBe(true);
  expect(isSame(stored, base)).toBe(false);
  expect(holds({ ...stored, steps: stored.steps.slice(1) }, base)).toBe(false);
  expect(holds(stored, { ...base, title: { en: 'Filters', de: '' } })).toBe(false);
});

test.each([
  [
    'two languages',
    { title: { en: 'Oil filter', de: '' } },
    { title: { en: 'Filter', de: 'Ölfilter' } },
    { title: { en: 'Oil filter', de: 'Ölfilter' } },
  ],
  [
    'the same text, where mine stands',
    { title: { en: 'Mine', de: '' } },
    { title: { en: 'Theirs', de: '' } },
    { title: { en: 'Mine', de: '' } },
  ],
  [
    'steps that were written, added, moved and removed',
    { steps: [step('a', 'Open it'), step('new', 'Mine'), step('b', 'Pull'), step('c', 'Close')] },
    { steps: [step('c', 'Close'), step('a', 'Open', 'Auf'), step('theirs', 'Theirs')] },
    {
      steps: [step('c', 'Close'), step('a', 'Open it', 'Auf'), step('new', 'Mine'), step('theirs', 'Theirs')],
    },
  ],
  [
    'a step that one removed and the other has gone on writing',
    { steps: [step('a', 'Open'), step('c', 'Close')] },
    { steps: [step('a', 'Open'), step('b', 'Pull hard'), step('c', 'Close')] },
    { steps: [step('a', 'Open'), step('b', 'Pull hard'), step('c', 'Close')] },
  ],
  [
    'tags, and a value that is one',
    { tags: ['pump', 'hall', 'oil'], rate: { active: true, percent: 70 } },
    { tags: ['hall'], rate: { active: false, percent: 90 } },
    { tags: ['hall', 'oil'], rate: { active: true, percent: 70 } },
  ],
])('two people keep %s', (_, mine, theirs, both) => {
  expect(merge(base, { ...base, ...mine }, { ...base, ...theirs })).toEqual({ ...base, ...both });
});

test('a conflict is a text in one language, or a whole value', () => {
  // "id" is Indonesian here.
  const version = (text: string, percent: number) => ({
    title: { en: 'Filter', id: text },
    steps: [{ id: 'a', title: { en: text }, question: { answers: [{ id: '1', title: { en: text } }] } }],
    rate: { active: true, percent },
  });
  const paths = conflictsBetween(version('Mine', 1), version('Theirs', 2)).map(({ path }) => path.join('.'));
  expect(paths).toEqual(['title.id', 'steps.a.title.en', 'steps.a.question', 'rate']);
});
