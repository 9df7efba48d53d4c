import { HTTPException } from 'hono/http-exception';

import type { ApiFamily } from '../../core/api.ts';
import { createAttempts } from '../../core/limits/attempts.ts';
import { digest, hashDrawnPassword } from '../../core/people/secrets.ts';
import { addressOf } from '../../core/request.ts';
import { HOUR } from '../../core/time.ts';
import { writeMail } from '../content/render.ts';
import { createAccounts, newPassword } from './accounts.ts';
import { createOneTimeCodes } from './oneTimeCodes.ts';

/** Two mails: the first asks whether the account's owner wants it, the second brings the new password. */
export const passwordReset: ApiFamily = (route, platform) => {
  const { address, mails, records } = platform;
  const accounts = platform.service(createAccounts);
  const passwordResets = createOneTimeCodes(HOUR);
  /** Anybody may ask in anybody's name: the owner's mailbox must not fill up. */
  const requests = createAttempts({ allowed: 3, blockFor: HOUR });

  route('POST /auth/local/reset', { body: { email: 'text' }, work: 50 }, async (_, { body }) => {
    const email = addressOf(body);
    const asked = digest(email);
    // The answers are the same for everybody, or they would tell who has an account.
    if (requests.blockTime(asked) > 0) throw new HTTPException(429, { message: 'TooManyRequests' });
    if (email) requests.failed(asked);
    const [user] = records.users.where('email', email);
    if (user && !user.inactiveSince && !user.federated) {
      const link = `${address()}/reset/${passwordResets.issue(user._id)}`;
      await mails.send({
        to: user.email,
        subject: 'Reset your password',
        ...writeMail(records, 'password_reset', { name: user.name, link }),
      });
    }
  });

  route('GET /auth/local/reset/:token', async (c) => {
    const id = passwordResets.redeem(c.req.param('token'));
    const user = id && records.users.get(id);
    if (!user) throw new HTTPException(403, { message: 'InvalidToken' });
    const password = newPassword();
    await accounts.save({ password: hashDrawnPassword(password) }, user);
    await mails.send({
      to: user.email,
      subject: 'Your new password',
      ...writeMail(records, 'new_password', { name: user.name, password }),
    });
  });
};
