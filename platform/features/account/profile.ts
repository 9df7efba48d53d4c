/*
 * Lets people change their own name, language and password, and end sign-ins. A change is judged
 * first, then the old password is checked if there is a new one, then the sign-in is looked up
 * once more, and only then is anything stored. A refusal at any of these steps leaves the record
 * as it was.
 */
import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';

import { isValidPassword } from '../../../src/shared/rules/passwordRule.ts';
import { LANGUAGES } from '../../../src/shared/texts/texts.ts';
import { Instead, type ApiFamily } from '../../core/api.ts';
import { digest, hashPassword } from '../../core/people/secrets.ts';
import type { StoredUser } from '../../core/records.ts';
import { administrator, found, invalidBody, signedIn, tokenOf } from '../../core/request.ts';
import type { Shaped } from '../../core/shape.ts';
import { createAccounts, type Fault } from './accounts.ts';
import { createSignInAttempts } from './signInAttempts.ts';

const LONGEST_NAME = 100;

const PROFILE = { name: 'text', language: 'text', oldPassword: 'text', newPassword: 'text' } as const;

type Profile = Shaped<typeof PROFILE>;

/** What a person may change about themselves; everything else in the body is left alone. */
function judge({ name, language, newPassword }: Profile): Fault[] {
  // Each check gives a fault or false, so that one answer can name all faults together. A missing
  // `newPassword` is no fault: the password stays.
  const faults: (Fault | false)[] = [
    !name?.trim() && { path: 'name', message: 'NAMEREQUIRED' },
    !LANGUAGES.some(({ code }) => code === language) && { path: 'language', message: 'LANGUAGEREQUIRED' },
    typeof newPassword === 'string' &&
      !isValidPassword(newPassword) && { path: 'newPassword', message: 'PASSWORDINVALID' },
  ];
  return faults.filter((fault) => fault !== false);
}

export const profile: ApiFamily = (route, platform) => {
  const { presence, records } = platform;
  const accounts = platform.service(createAccounts);
  const signInAttempts = platform.service(createSignInAttempts);

  // Gives the hash to store, or undefined if no new password was sent. The old one goes through
  // the attempts service, so wrong guesses count here too, and a block is answered with
  // `WrongPassword` like a wrong guess.
  async function passwordFor(c: Context, user: StoredUser, { oldPassword, newPassword }: Profile) {
    if (typeof newPassword !== 'string') return undefined;
    const { isRight } = await signInAttempts.attempt(c, user.email, oldPassword ?? '', user.password);
    if (!isRight || user.federated) throw new HTTPException(403, { message: 'WrongPassword' });
    return hashPassword(newPassword);
  }

  route('PUT /api/users/me', { who: signedIn, body: PROFILE }, async (c, { user, body }) => {
    const errors = judge(body);
    if (errors.length > 0) return new Instead(c.json({ errors }, 422));

    const password = await passwordFor(c, user, body);
    // To hash a password takes a while, in which this sign-in may have been ended.
    const { federated } = signedIn(c, platform);
    // A federated person's name is judged like any other but not stored. Without a new password
    // the key is left out, so the old hash stays.
    const changed = records.users.change(user._id, {
      language: String(body.language),
      ...(!federated && { name: String(body.name).trim().slice(0, LONGEST_NAME) }),
      ...(password && { password }),
    });
    if (changed) presence.accountChanged(changed);
    if (password) {
      // Somebody else may be signed in with the old password.
      const own = digest(tokenOf(c));
      // Sign-ins are compared by digest, and the one that sent this request goes on.
      accounts.signOut(user, (signIn) => signIn !== own);
    }
  });

  // People end their own sign-ins, administrators also those of others.
  route(
    'DELETE /api/users/:id/logins',
    { who: signedIn, body: { token: 'text' }, mayBeEmpty: true },
    (c, { user: asker, body: { token }, isEmpty }) => {
      const id = c.req.param('id');
      // Checked before the lookup, so that other people can't find out which ids exist.
      if (id !== asker._id) administrator(c, platform);
      const user = found(records.users.get(id));
      // A request that names none means all.
      if (isEmpty) return accounts.signOut(user);
      // A body that is there but names no token must not be taken for "all".
      if (!token) throw invalidBody();
      // A sign-in may be named by its token or by the digest of it.
      const named = [token, digest(token)];
      accounts.signOut(user, (signIn) => named.includes(signIn));
    },
  );
};
