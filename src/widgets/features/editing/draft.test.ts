// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import { RequestError } from '../../../shared/requests/RequestError.ts';
import { isSame } from '../../../shared/rules/versions.ts';
import { startWidgets } from '../../app/testing.ts';
import { createDraft } from './draft.ts';

vi.mock(import('../../../shared/pause.ts'), async (original) => ({
  ...(await original()),
  pause: async () => {},
}));

interface Written {
  title: string;
  text: string;
}

/** Each answer gets there ("ok"), is a refusal, or gets lost on its way there or back. A dead line stays so. */
type Line = 'ok' | 'refused' | 'lost there' | 'lost back' | 'dead';

const BLANK: Written = { title: '', text: '' };

function playServer() {
  const stored: Written[] = [];
  let lines: Line[] = [];
  let form = BLANK;

  async function ask<Answer>(work: () => Answer): Promise<Answer> {
    const line = lines[0] === 'dead' ? 'dead' : (lines.shift() ?? 'ok');
    if (line === 'refused') throw new RequestError(400);
    if (line === 'lost there' || line === 'dead') throw new RequestError(0);
    const answer = work();
    if (line === 'lost back') throw new RequestError(0);
    return answer;
  }

  const { widgets } = startWidgets();
  const draft = createDraft<Written>(widgets, {
    name: 'category',
    mark: 'productId',
    form: {
      record: () => form,
      written: (record) => record,
      first: () => BLANK,
      isUntouched: (record) => isSame(record, BLANK),
      show: (record) => void (form = record),
      clear() {},
      titleOf: ({ title }) => title,
      filesOf: () => [],
      startNew() {},
    },
    server: {
      get: (id) => ask(() => stored[Number(id)]!),
      // A server may tidy up the text.
      find: ({ title }) =>
        ask(() => {
          const place = stored.findIndex((one) => one.title === title);
          return place < 0 ? undefined : String(place);
        }),
      create: (record) => ask(() => stored.push(record)),
      update: (id, record) => ask(() => (stored[Number(id)] = record)),
    },
  });

  return {
    stored,
    async open() {
      draft.open();
      await vi.waitUntil(() => draft.visit.get().phase === 'open', { interval: 1 });
    },
    async press(title: string, text: string, ...next: Line[]) {
      lines = next;
      form = { title, text };
      return (await draft.save()) === true ? 'saved' : 'failed';
    },
  };
}

type Press = [title: string, text: string, lines: Line[], outcome: 'saved' | 'failed'];

test.each<[string, Press[], string[]]>([
  ['whose answer got lost', [['Filter', '', ['lost back'], 'saved']], ['Filter: ']],
  [
    'that is sent again after a silence',
    [
      ['Filter', '', ['lost back', 'dead'], 'failed'],
      ['Filter', '', ['dead'], 'failed'],
      ['Filter', '', [], 'saved'],
    ],
    ['Filter: '],
  ],
  [
    'that was written on after a silence',
    [
      ['Filter', '', ['lost back', 'dead'], 'failed'],
      ['Oil filter', '', ['ok', 'lost back', 'dead'], 'failed'],
      ['Oil filters', '', [], 'saved'],
    ],
    ['Oil filters: '],
  ],
  [
    'whose last words never got there at first',
    [
      ['Filter', '', ['lost back', 'dead'], 'failed'],
      ['Filter', 'Of paper', ['ok', 'lost there', 'ok'], 'failed'],
      ['Filter', 'Of paper', [], 'saved'],
    ],
    ['Filter: Of paper'],
  ],
  [
    'that never got there',
    [
      ['Filter', '', ['lost there'], 'failed'],
      ['Filter', '', [], 'saved'],
    ],
    ['Filter: '],
  ],
  [
    'that was refused',
    [
      ['', 'Of paper', ['refused'], 'failed'],
      ['Filter', '', ['ok'], 'saved'],
    ],
    ['Filter: '],
  ],
])('there is one record %s', async (_, presses, records) => {
  const { stored, open, press } = playServer();
  await open();
  for (const [title, text, lines, outcome] of presses)
    expect(await press(title, text, ...lines)).toBe(outcome);
  expect(stored.map(({ title, text }) => `${title}: ${text}`)).toEqual(records);
});
