import { expect, test } from 'vitest';

import { withDuration } from './webmDuration.ts';

const start = '1a45dfa3801853806701ffffffffffffff1549a966';
const scale = '2ad7b1830f4240';
const media = `1f43b675ff${'ab'.repeat(5000)}`;
const described = `${start}4012${scale}4489884097700000000000${media}`;

test.each([
  ['a stream gets its length', `${start}87${scale}${media}`, described],
  ['a place kept free is filled', `${start}4012${scale}448988${'00'.repeat(8)}${media}`, described],
  [
    'a length that is known stays',
    described.replace('409770', '40c194'),
    described.replace('409770', '40c194'),
  ],
  ['another format stays', '0000001c667479706d703432', '0000001c667479706d703432'],
  ['a head that is cut off stays', `${start}87`, `${start}87`],
])('%s', async (_, recorded, expected) => {
  const fixed = await withDuration(new Blob([Buffer.from(recorded, 'hex')]), 1500);
  expect(Buffer.from(await fixed.arrayBuffer()).toString('hex')).toBe(expected);
});
