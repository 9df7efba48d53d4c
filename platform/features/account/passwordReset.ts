import { HTTPException } from 'hono/http-exception';

import type { ApiFamily } from '../../core/api.ts';
import { createAttempts } from '../../core/attempts.ts';
import { addressOf, bodyOf } from '../../core/request.ts';
import { hashPassword, newToken } from '../../core/secrets.ts';

/** Random, and as varied as the rule for passwords asks. */
const newPassword = () => `${newToken().slice(0, 12)}-aA1!`;

const HOUR = 60 * 60 * 1000;

/** Two mails: the first asks whether the account's owner wants it, the second brings the new password. */
export const passwordReset: ApiFamily = (api, platform) => {
  const { address, mails, passwordResets, qrCodes, records, signIns } = platform;
  /** Anybody may ask in anybody's name: the owner's mailbox must not fill up. */
  const requests = createAttempts({ allowed: 3, blockFor: HOUR });

  api.post('/auth/local/reset', async (c) => {
    const [user] = records.users.where('email', addressOf(await bodyOf(c)));
    // The answer is the same for everybody, or it would tell who has an account.
    if (user && !user.inactiveSince && !user.federated && requests.blockTime(user._id) === 0) {
      requests.failed(user._id);
      await mails.send({
        to: user.email,
        subject: 'Reset your password',
        text: `Open this link to get a new password:\n${address()}/reset/${passwordResets.issue(user._id)}`,
      });
    }
    return c.json({});
  });

  api.get('/auth/local/reset/:token', async (c) => {
    const id = passwordResets.redeem(c.req.param('token'));
    const user = id && records.users.get(id);
    if (!user) throw new HTTPException(403, { message: 'InvalidToken' });
    const password = newPassword();
    records.users.save({ ...user, password: await hashPassword(password) });
    qrCodes.revoke(user._id);
    for (const { _id } of signIns.of(user)) signIns.end(_id);
    await mails.send({ to: user.email, subject: 'Your new password', text: password });
    return c.json({});
  });
};
