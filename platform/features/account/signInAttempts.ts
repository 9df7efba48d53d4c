import type { Context } from 'hono';

import { neighbourhoodOf } from '../../core/caller.ts';
import { createAttempts } from '../../core/limits/attempts.ts';
import { hashPassword, isPassword, newToken } from '../../core/people/secrets.ts';
import type { Platform } from '../../core/platform.ts';
import { callerIn } from '../../core/request.ts';
import { HOUR } from '../../core/time.ts';
import { BLOCKED_ACCOUNT } from './demo.ts';

/** An unknown e-mail takes as long to refuse as a wrong password. */
const nobody = hashPassword(newToken());

/** Wrong passwords count by account and caller: a stranger's guesses lock nobody else out. */
export function createSignInAttempts(platform: Pick<Platform, 'records' | 'settings'>) {
  const attempts = createAttempts();
  const blockedAccounts = createAttempts();
  blockedAccounts.block(BLOCKED_ACCOUNT, HOUR);

  return {
    /** `stored` is the account's password, if there is an account. `blockTime` is in seconds. */
    async attempt(c: Context, email: string, password: string, stored?: string) {
      const caller = callerIn(c, platform);
      const key = `${caller} ${email}`;
      const blockTime = blockedAccounts.blockTime(email) || attempts.blockTime(key);
      if (blockTime > 0) return { isRight: false, blockTime };

      // Counted before the slow comparison, or many guesses at once would pass.
      attempts.failed(key);
      const wasRight = await isPassword(password, stored ?? (await nobody), neighbourhoodOf(caller));
      // The comparison is slow: the account may have got another password meanwhile.
      const isRight =
        wasRight && platform.records.users.where('email', email).some((user) => user.password === stored);
      if (isRight) attempts.succeeded(key);
      return { isRight, blockTime };
    },
  };
}
