import type { SsoInfo } from '../../../src/protocol/user.ts';
import type { Records, StoredUser } from '../records.ts';
import { isNoSpace } from '../space.ts';
import { deviceName } from './deviceName.ts';
import type { Presence } from './presence.ts';
import { digest, newToken } from './secrets.ts';

const LIFETIME = 7 * 24 * 60 * 60 * 1000;

export type SignIns = ReturnType<typeof createSignIns>;

/** Sign-ins by token. A token lives seven days; only the client's start renews it. */
export function createSignIns(
  records: Pick<Records, 'users' | 'signIns'>,
  presence: Pick<Presence, 'signedOut'>,
) {
  const now = () => Date.now();

  for (const { _id, expires, date } of records.signIns.all()) {
    // Data folders of earlier versions hold sign-ins without a date.
    if (expires <= now() || !date) records.signIns.remove(_id);
  }

  function find(token: string) {
    const signIn = records.signIns.get(digest(token));
    return signIn && signIn.expires > now() ? signIn : undefined;
  }

  function user(token: string): StoredUser | undefined {
    const signIn = find(token);
    const found = signIn && records.users.get(signIn.user);
    return found?.inactiveSince ? undefined : found;
  }

  return {
    user,
    find,
    /** The user's sign-ins on all devices, the latest first. */
    of: ({ _id }: Pick<StoredUser, '_id'>) =>
      records.signIns
        .where('user', _id)
        .filter(({ expires }) => expires > now())
        .toReversed(),
    begin({ _id }: Pick<StoredUser, '_id'>, userAgent?: string, provider?: SsoInfo) {
      const token = newToken();
      records.signIns.save({
        _id: digest(token),
        user: _id,
        expires: now() + LIFETIME,
        date: now(),
        provider,
        ...deviceName(userAgent),
      });
      const numberOfLogins = (records.users.get(_id)?.numberOfLogins ?? 0) + 1;
      try {
        records.users.change(_id, { lastLogin: new Date().toISOString(), numberOfLogins });
      } catch (error) {
        if (!isNoSpace(error)) throw error;
      }
      return token;
    },
    renew(token: string) {
      const signIn = user(token) && find(token);
      if (signIn) records.signIns.save({ ...signIn, expires: now() + LIFETIME });
      return Boolean(signIn);
    },
    /** Ends it, also for the clients that run with it. `id` is the digest of the token. */
    end(id: string) {
      records.signIns.remove(id);
      presence.signedOut(id);
    },
  };
}
