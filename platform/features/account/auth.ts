/*
 * Signs people in with e-mail and password, tells a signed-in caller their token and provider, and
 * ends a sign-in. Passwords are judged by the attempts service, and `signIns` hands out a token
 * only after every refusal has been passed.
 */
import { Instead, type ApiFamily } from '../../core/api.ts';
import { digest } from '../../core/people/secrets.ts';
import { addressOf, signedIn, tokenOf } from '../../core/request.ts';
import { createSignInAttempts } from './signInAttempts.ts';

export const auth: ApiFamily = (route, platform) => {
  const { records, signIns } = platform;
  const signInAttempts = platform.service(createSignInAttempts);

  route('POST /auth/local', { body: { email: 'text', password: 'text' } }, async (c, { body }) => {
    const address = addressOf(body);
    const [user] = records.users.where('email', address);
    // Runs for an unknown address too, with no stored password, so that it counts as a failure
    // like any wrong password.
    const { isRight, blockTime } = await signInAttempts.attempt(
      c,
      address,
      body.password ?? '',
      user?.password,
    );
    if (blockTime > 0) return new Instead(c.json({ message: 'AccountBlocked', blockTime }, 403));
    // One answer for both cases, and `AccountInactive` comes after it: only somebody with the
    // right password learns that.
    if (!user || !isRight) return new Instead(c.json({ message: 'CredentialsNotFound' }, 403));
    if (user.inactiveSince) return new Instead(c.text('AccountInactive', 403));
    return { token: signIns.begin(user, c.req.header('User-Agent')) };
  });

  route('GET /auth/local/checkLogin', (c) => {
    signedIn(c, platform);
    const token = tokenOf(c);
    return { token, ssoInfo: signIns.find(token)?.provider };
  });

  route('POST /auth/local/logout', (c) => {
    signIns.endByDigest(digest(tokenOf(c)));
  });
};
