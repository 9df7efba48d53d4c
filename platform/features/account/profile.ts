import { HTTPException } from 'hono/http-exception';

import type { Unchecked } from '../../../src/protocol/contract.ts';
import type { ProfileChange } from '../../../src/protocol/user.ts';
import { isValidPassword } from '../../../src/shared/passwordRule.ts';
import { LANGUAGES } from '../../../src/shared/texts.ts';
import { Instead, type ApiFamily } from '../../core/api.ts';
import type { StoredUser } from '../../core/records.ts';
import { signedIn, tokenOf } from '../../core/request.ts';
import { digest, hashPassword, isPassword } from '../../core/secrets.ts';
import { createQrCodes } from './qrCodes.ts';
import { createSignInAttempts } from './signInAttempts.ts';

const LONGEST_NAME = 100;

type Profile = Unchecked<ProfileChange>;

interface Fault {
  path: string;
  message: string;
}

/** What a person may change about themselves; everything else in the body is left alone. */
function judge({ name, language, newPassword }: Profile): Fault[] {
  const faults: (Fault | false)[] = [
    !(typeof name === 'string' && name.trim()) && { path: 'name', message: 'NAMEREQUIRED' },
    !LANGUAGES.some(({ code }) => code === language) && { path: 'language', message: 'LANGUAGEREQUIRED' },
    newPassword !== undefined &&
      !isValidPassword(String(newPassword)) && { path: 'newPassword', message: 'PASSWORDINVALID' },
  ];
  return faults.filter((fault) => fault !== false);
}

export const profile: ApiFamily = (route, platform) => {
  const { records, signIns } = platform;
  const qrCodes = platform.service(createQrCodes);
  const signInAttempts = platform.service(createSignInAttempts);

  const signOut = ({ _id: user }: StoredUser, ids: string[]) => {
    // A device that has to go could come back with a code that it fetched before.
    qrCodes.revoke(user);
    for (const id of ids) signIns.end(id);
  };

  async function passwordFor(user: StoredUser, { oldPassword, newPassword }: Profile) {
    if (newPassword === undefined) return user.password;
    const isBlocked = signInAttempts.blockTime(user.email) > 0;
    signInAttempts.failed(user.email);
    if (isBlocked || user.federated || !(await isPassword(String(oldPassword ?? ''), user.password))) {
      throw new HTTPException(403, { message: 'WrongPassword' });
    }
    signInAttempts.succeeded(user.email);
    return hashPassword(String(newPassword));
  }

  route('PUT /api/users/me', async (c, sent) => {
    const user = signedIn(c, platform);
    const body = await sent.body();
    const errors = judge(body);
    if (errors.length > 0) return new Instead(c.json({ errors }, 422));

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
  });

  route('DELETE /api/users/:id/logins', async (c, sent) => {
    const user = signedIn(c, platform);
    if (c.req.param('id') !== user._id) throw new HTTPException(403, { message: 'Forbidden' });
    const own = signIns.of(user).map(({ _id }) => _id);
    // A request that names none means all.
    if (!(await c.req.text())) return signOut(user, own);
    const { token } = await sent.body();
    if (typeof token !== 'string') throw new HTTPException(400, { message: 'InvalidBody' });
    const named = own.filter((id) => id === token || id === digest(token));
    signOut(user, named);
  });
};
