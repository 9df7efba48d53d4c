/*
 * Adds the routes to sign in with e-mail and password, to check and renew a sign-in, and to sign
 * out. A sign-in is carried by a token that `signIns` hands out, and `signInAttempts` keeps count
 * for each address.
 */
import { hashPassword, isPassword } from '../secrets.ts';
import type { ApiFamily } from './api.ts';
import { bodyOf, signedIn, tokenOf } from './request.ts';

/** An unknown e-mail takes as long to refuse as a wrong password. */
const nobody = hashPassword('nobody');

export const auth: ApiFamily = (api, platform) => {
  const { records, signIns, signInAttempts, presence } = platform;

  api.post('/auth/local', async (c) => {
    const { email, password } = await bodyOf(c);
    // Brought to one spelling, so that variants in case or outer spaces share one count.
    const address = String(email ?? '')
      .trim()
      .toLowerCase();
    const blockTime = signInAttempts.blockTime(address);
    if (blockTime > 0) return c.json({ message: 'AccountBlocked', blockTime }, 403);

    // Counted before the slow comparison, or many guesses at once would pass.
    signInAttempts.failed(address);
    const [user] = records.users.where('email', address);
    const isRight = await isPassword(String(password ?? ''), user?.password ?? (await nobody));
    // Both checks are needed: without a user, `isRight` speaks only of the substitute hash.
    if (!user || !isRight) return c.json({ message: 'CredentialsNotFound' }, 403);
    signInAttempts.succeeded(address);
    // Told only after the right password, so others do not learn that the account is inactive.
    if (user.inactiveSince) return c.text('AccountInactive', 403);
    return c.json({ token: signIns.begin(user) });
  });

  api.get('/auth/local/checkLogin', (c) => {
    signedIn(c, platform);
    const token = tokenOf(c);
    signIns.renew(token);
    return c.json({ token });
  });

  api.post('/auth/local/logout', (c) => {
    const token = tokenOf(c);
    signIns.end(token);
    presence.signedOut(token);
    return c.json({});
  });

  api.get('/api/sso/active', (c) => c.json({ ssos: [], onlySSO: false, cordovaPrompt: true }));
};
