import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { fetchAhead } from './fetchAhead.ts';
import { pause } from './pause.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** How many pieces were asked for, of which each takes so many ms, after `time`; -1 is one that is gone. */
async function askedFor(pieces: number[], time: number, endsAfter = Infinity) {
  let asked = 0;
  const load = (duration: number) => async () => {
    asked++;
    if (duration < 0) throw new Error('Not found');
    await pause(duration);
  };
  const end = fetchAhead(pieces.map(load));
  if (endsAfter < time) setTimeout(end, endsAfter);
  await vi.advanceTimersByTimeAsync(time);
  return asked;
}

it.each([
  ['nothing while a call opens', [100, 100], 3000, 0],
  ['one piece after another, with time for the call between them', [100, 100], 5900, 1],
  ['the others of one that is gone', [-1, 100, 100], 60_000, 3],
  ['no more on a narrow line', [100, 4000, 100], 600_000, 2],
])('fetches %s', async (_, pieces, time, count) => {
  expect(await askedFor(pieces, time)).toBe(count);
});

it('ends with the call', async () => {
  expect(await askedFor([100, 100], 60_000, 5500)).toBe(1);
});
