import { Instead, type ApiFamily } from '../../core/api.ts';
import { addressOf, signedIn, tokenOf } from '../../core/request.ts';
import { digest, hashPassword, isPassword } from '../../core/secrets.ts';
import { createSignInAttempts } from './signInAttempts.ts';

/** An unknown e-mail takes as long to refuse as a wrong password. */
const nobody = hashPassword('nobody');

export const auth: ApiFamily = (route, platform) => {
  const { records, signIns } = platform;
  const signInAttempts = platform.service(createSignInAttempts);

  route('POST /auth/local', async (c, sent) => {
    const body = await sent.body();
    const address = addressOf(body);
    const blockTime = signInAttempts.blockTime(address);
    if (blockTime > 0) return new Instead(c.json({ message: 'AccountBlocked', blockTime }, 403));

    // Counted before the slow comparison, or many guesses at once would pass.
    signInAttempts.failed(address);
    const [user] = records.users.where('email', address);
    const isRight = await isPassword(String(body.password ?? ''), user?.password ?? (await nobody));
    if (!user || !isRight) return new Instead(c.json({ message: 'CredentialsNotFound' }, 403));
    signInAttempts.succeeded(address);
    if (user.inactiveSince) return new Instead(c.text('AccountInactive', 403));
    return { token: signIns.begin(user, c.req.header('User-Agent')) };
  });

  route('GET /auth/local/checkLogin', (c) => {
    signedIn(c, platform);
    const token = tokenOf(c);
    signIns.renew(token);
    return { token, ssoInfo: signIns.find(token)?.provider };
  });

  route('POST /auth/local/logout', (c) => {
    signIns.end(digest(tokenOf(c)));
  });
};
