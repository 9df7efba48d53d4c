import { expect, test } from 'vitest';

import { hashDrawnPassword, hashPassword, isPassword, newToken } from './secrets.ts';

test('a drawn password is known again', async () => {
  const password = newToken();
  const stored = hashDrawnPassword(password);
  expect(await isPassword(password, stored)).toBe(true);
  expect(await isPassword(`${password}1`, stored)).toBe(false);
});

test('a crowd of passwords is refused rather than worked off for minutes', async () => {
  const crowd = Array.from({ length: 51 }, (_, guess) => hashPassword(`${guess}`));
  await expect(crowd.at(-1)).rejects.toMatchObject({ status: 503 });
  expect(await crowd[0]).toMatch(/^\S+\.\S+$/);
});
