import { expect, test } from 'vitest';

import { hashPassword } from './secrets.ts';

test('a crowd of passwords is refused rather than worked off for minutes', async () => {
  const crowd = Array.from({ length: 51 }, (_, guess) => hashPassword(`${guess}`));
  await expect(crowd.at(-1)).rejects.toMatchObject({ status: 503 });
  expect(await crowd[0]).toMatch(/^\S+\.\S+$/);
});
