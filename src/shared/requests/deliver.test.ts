import { expect, onTestFinished, test, vi } from 'vitest';

import { state } from '../state.ts';
import { deliver, UnknownOutcome } from './deliver.ts';
import { RequestError } from './RequestError.ts';

const [lost, refused, gone] = [new RequestError(0), new RequestError(400), new Error('gone')];

type Look = string | false | null | Error;

interface Story {
  /** How each sending ends; the last one again and again. */
  sendings: (string | Error)[];
  /** The same for the looks. */
  looks?: Look[];
  /** The seconds at which the line goes, comes, goes … */
  changes?: number[];
  /** The second at which nobody waits any more. */
  end?: number;
}

/** Plays ten minutes: the outcome, how often it was sent and looked for, and the second of the outcome. */
async function play({ sendings, looks, changes = [], end }: Story) {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const isUp = state(true);
  for (const second of changes) setTimeout(() => isUp.set(!isUp.get()), second * 1000);
  const life = new AbortController();
  if (end !== undefined) setTimeout(() => life.abort(gone), end * 1000);
  const next = <One>(fates: One[]) => (fates.length > 1 ? fates.shift()! : fates[0]!);
  const answer = <One>(fate: One | Error) =>
    fate instanceof Error ? Promise.reject(fate) : Promise.resolve(fate);
  const send = vi.fn(() => answer<string>(next(sendings)));
  const find = vi.fn(() =>
    isUp.get() ? answer<Exclude<Look, Error>>(next(looks!) as string) : Promise.reject(lost),
  );
  const begin = Date.now();
  let second = NaN;
  const delivery = deliver(send, { line: { isUp }, find: looks && find, signal: life.signal })
    .catch((error: unknown) => (error instanceof UnknownOutcome ? 'unknown' : error))
    .finally(() => (second = Math.round((Date.now() - begin) / 1000)));
  await vi.advanceTimersByTimeAsync(600_000);
  return [await Promise.race([delivery, 'hangs']), send.mock.calls.length, find.mock.calls.length, second];
}

test.each<[string, Story, unknown[]]>([
  ['is answered', { sendings: ['made'], looks: [false] }, ['made', 1, 0, 0]],
  ['is refused', { sendings: [refused], looks: ['made'] }, [refused, 1, 0, 0]],
  ['was done, and only its answer got lost', { sendings: [lost], looks: ['made'] }, ['made', 1, 1, 0]],
  ['is done seconds later', { sendings: [lost], looks: [false, lost, 'made'] }, ['made', 1, 3, 4]],
  ['is not there, on a line that was up all along', { sendings: [lost], looks: [false] }, [lost, 1, 4, 10]],
  ['no look can tell of', { sendings: [lost], looks: [null] }, ['unknown', 1, 1, 0]],
  ['no look is answered for', { sendings: [lost], looks: [lost] }, ['unknown', 1, 4, 10]],
  [
    'was lost with its line, which was noticed later',
    { sendings: [lost, 'sent again'], looks: [false], changes: [5, 180] },
    ['sent again', 2, 4, 180],
  ],
  [
    'arrived just before its line was lost',
    { sendings: [lost], looks: [lost, lost, 'made'], changes: [2, 180] },
    ['made', 1, 3, 180],
  ],
  [
    'is lost with two lines',
    { sendings: [lost, lost, 'sent again'], looks: [false], changes: [1, 3, 14, 34] },
    ['sent again', 3, 8, 34],
  ],
  [
    'a proxy answers while the server starts anew',
    {
      sendings: [new RequestError(502), 'sent again'],
      looks: [new RequestError(503), false],
      changes: [2, 60],
    },
    ['sent again', 2, 3, 60],
  ],
  ['may be done twice', { sendings: [lost, lost, 'sent again'] }, ['sent again', 3, 0, 1]],
  ['may be done twice, and fails', { sendings: [lost] }, [lost, 5, 0, 10]],
  ['may be done twice, and is refused then', { sendings: [lost, refused] }, [refused, 2, 0, 0]],
  [
    'may be done twice, and waits for the line',
    { sendings: [lost, lost, lost, 'sent again'], changes: [2, 180] },
    ['sent again', 4, 0, 180],
  ],
  [
    'nobody waits for any more while the line is away',
    { sendings: [lost], looks: [false], changes: [2], end: 60 },
    [gone, 1, 2, 60],
  ],
])('a request that %s', async (_, story, outcome) => {
  expect(await play(story)).toEqual(outcome);
});

test('nothing leaves before there is a line, nor once nobody waits for it', async () => {
  const isUp = state(false);
  const send = vi.fn(async () => 'made');
  const life = new AbortController();
  const delivery = deliver(send, { line: { isUp }, signal: life.signal });
  const dropped = expect(delivery).rejects.toBe(gone);
  life.abort(gone);
  isUp.set(true);
  await dropped;
  expect(send).not.toHaveBeenCalled();
  expect(await deliver(send, { line: { isUp } })).toBe('made');
});
