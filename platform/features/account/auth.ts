import type { ApiFamily } from '../../core/api.ts';
import { addressOf, bodyOf, signedIn, tokenOf } from '../../core/request.ts';
import { digest, hashPassword, isPassword } from '../../core/secrets.ts';

/** An unknown e-mail takes as long to refuse as a wrong password. */
const nobody = hashPassword('nobody');

export const auth: ApiFamily = (api, platform) => {
  const { records, signIns, signInAttempts } = platform;

  api.post('/auth/local', async (c) => {
    const body = await bodyOf(c);
    const address = addressOf(body);
    const blockTime = signInAttempts.blockTime(address);
    if (blockTime > 0) return c.json({ message: 'AccountBlocked', blockTime }, 403);

    // Counted before the slow comparison, or many guesses at once would pass.
    signInAttempts.failed(address);
    const [user] = records.users.where('email', address);
    const isRight = await isPassword(String(body.password ?? ''), user?.password ?? (await nobody));
    if (!user || !isRight) return c.json({ message: 'CredentialsNotFound' }, 403);
    signInAttempts.succeeded(address);
    if (user.inactiveSince) return c.text('AccountInactive', 403);
    return c.json({ token: signIns.begin(user, c.req.header('User-Agent')) });
  });

  api.get('/auth/local/checkLogin', (c) => {
    signedIn(c, platform);
    const token = tokenOf(c);
    signIns.renew(token);
    return c.json({ token, ssoInfo: signIns.find(token)?.provider });
  });

  api.post('/auth/local/logout', (c) => {
    signIns.end(digest(tokenOf(c)));
    return c.json({});
  });
};
