import { expect, test, vi } from 'vitest';

import { isSame } from '../../../shared/rules/versions.ts';
import { RestError } from '../../app/server/restClient.ts';
import { saveSurely } from './saveSurely.ts';

vi.mock('../../../shared/pause.ts', () => ({ pause: async () => {} }));

interface Draft {
  title: string;
}

/** Each answer gets there ("ok"), is a refusal, or gets lost on its way there or back. A dead line stays so. */
type Line = 'ok' | 'refused' | 'lost there' | 'lost back' | 'dead';

function playServer() {
  const stored: { id: number; record: Draft }[] = [];
  let lines: Line[] = [];
  let sent: Draft[] = [];

  function ask<Answer>(work: () => Answer): Answer {
    const line = lines[0] === 'dead' ? 'dead' : (lines.shift() ?? 'ok');
    if (line === 'refused') throw new RestError('', { status: 400, headers: new Headers(), data: '' });
    if (line === 'lost there' || line === 'dead') throw new RestError('offline');
    const answer = work();
    if (line === 'lost back') throw new RestError('offline');
    return answer;
  }

  return {
    stored,
    press: (title: string, ...next: Line[]) => {
      lines = next;
      const record = { title };
      return saveSurely({
        record,
        sent,
        onSent: (attempts) => void (sent = attempts),
        send: async (made?: { id: number }) =>
          ask(() => {
            const entry = { id: made?.id ?? stored.length, record };
            stored[entry.id] = entry;
            return entry;
          }),
        find: async (attempt) => ask(() => stored.find((entry) => isSame(entry.record, attempt))),
      }).then(
        () => 'saved',
        () => 'failed',
      );
    },
  };
}

type Press = [title: string, lines: Line[], outcome: 'saved' | 'failed'];

test.each<[string, Press[], string[]]>([
  ['whose answer got lost', [['Filter', ['lost back'], 'saved']], ['Filter']],
  [
    'that is sent again after a silence',
    [
      ['Filter', ['lost back', 'dead'], 'failed'],
      ['Filter', ['lost there'], 'failed'],
      ['Filter', [], 'saved'],
    ],
    ['Filter'],
  ],
  [
    'that was written on after a silence',
    [
      ['Filter', ['lost back', 'dead'], 'failed'],
      ['Oil filter', ['ok', 'lost back', 'dead'], 'failed'],
      ['Oil filters', [], 'saved'],
    ],
    ['Oil filters'],
  ],
  [
    'that never got there',
    [
      ['Filter', ['lost there'], 'failed'],
      ['Filter', [], 'saved'],
    ],
    ['Filter'],
  ],
  [
    'that was refused',
    [
      ['', ['refused'], 'failed'],
      ['Filter', ['ok'], 'saved'],
    ],
    ['Filter'],
  ],
])('there is one record %s', async (_, presses, titles) => {
  const { stored, press } = playServer();
  for (const [title, lines, outcome] of presses) expect(await press(title, ...lines)).toBe(outcome);
  expect(stored.map(({ record }) => record.title)).toEqual(titles);
});
