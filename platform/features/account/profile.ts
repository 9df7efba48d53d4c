import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';

import { isValidPassword } from '../../../src/shared/passwordRule.ts';
import { LANGUAGES } from '../../../src/shared/texts.ts';
import type { ApiFamily } from '../../core/api.ts';
import type { StoredUser } from '../../core/records.ts';
import { bodyOf, signedIn, tokenOf } from '../../core/request.ts';
import { digest, hashPassword, isPassword } from '../../core/secrets.ts';

const LONGEST_NAME = 100;

interface Fault {
  path: string;
  message: string;
}

/** What a person may change about themselves; everything else in the body is left alone. */
function judge({ name, language, newPassword }: Record<string, unknown>): Fault[] {
  const faults: (Fault | false)[] = [
    !(typeof name === 'string' && name.trim()) && { path: 'name', message: 'NAMEREQUIRED' },
    !LANGUAGES.some(({ code }) => code === language) && { path: 'language', message: 'LANGUAGEREQUIRED' },
    newPassword !== undefined &&
      !isValidPassword(String(newPassword)) && { path: 'newPassword', message: 'PASSWORDINVALID' },
  ];
  return faults.filter((fault) => fault !== false);
}

export const profile: ApiFamily = (api, platform) => {
  const { qrCodes, records, signIns, signInAttempts } = platform;

  const signOut = ({ _id: user }: StoredUser, ids: string[]) => {
    // A device that has to go could come back with a code that it fetched before.
    qrCodes.revoke(user);
    for (const id of ids) signIns.end(id);
  };

  async function passwordFor(user: StoredUser, { oldPassword, newPassword }: Record<string, unknown>) {
    if (newPassword === undefined) return user.password;
    const isBlocked = signInAttempts.blockTime(user.email) > 0;
    signInAttempts.failed(user.email);
    if (isBlocked || user.federated || !(await isPassword(String(oldPassword ?? ''), user.password))) {
      throw new HTTPException(403, { message: 'WrongPassword' });
    }
    signInAttempts.succeeded(user.email);
    return hashPassword(String(newPassword));
  }

  api.put('/api/users/me', async (c) => {
    const user = signedIn(c, platform);
    const body = await bodyOf(c);
    const errors = judge(body);
    if (errors.length > 0) return c.json({ errors }, 422);

    const password = await passwordFor(user, body);
    const name = user.federated ? user.name : String(body.name).trim().slice(0, LONGEST_NAME);
    records.users.save({ ...user, name, language: String(body.language), password });
    if (password !== user.password) {
      // Whoever else knows the old password may be signed in with it.
      const own = digest(tokenOf(c));
      const all = signIns.of(user).map(({ _id }) => _id);
      const others = all.filter((id) => id !== own);
      signOut(user, others);
    }
    return c.json({});
  });

  /** One sign-in of the user's, or all when the request names none. */
  async function chosenSignIns(c: Context, user: StoredUser): Promise<string[]> {
    const own = signIns.of(user).map(({ _id }) => _id);
    if (!(await c.req.text())) return own;
    const { token } = await bodyOf(c);
    if (typeof token !== 'string') throw new HTTPException(400, { message: 'InvalidBody' });
    return own.filter((id) => id === token || id === digest(token));
  }

  api.delete('/api/users/:id/logins', async (c) => {
    const user = signedIn(c, platform);
    if (c.req.param('id') !== user._id) throw new HTTPException(403, { message: 'Forbidden' });
    signOut(user, await chosenSignIns(c, user));
    return c.json({});
  });
};
