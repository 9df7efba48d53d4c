/*
 * Keeps sign-ins in the records under a digest of their token, so the token itself leaves here
 * just once, as the result of `begin`. Each later call digests the token it is given and looks for
 * that entry. What has expired by `now` counts as missing, and is removed at the next start.
 */
import type { Records, StoredUser } from './records.ts';
import { digest, newToken } from './secrets.ts';

const LIFETIME = 7 * 24 * 60 * 60 * 1000;

export type SignIns = ReturnType<typeof createSignIns>;

/** Sign-ins by token. A token lives seven days; only the client's start renews it. */
export function createSignIns(records: Pick<Records, 'users' | 'signIns'>, now = () => Date.now()) {
  for (const { _id, expires } of records.signIns.all()) if (expires <= now()) records.signIns.remove(_id);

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
    begin({ _id }: StoredUser) {
      const token = newToken();
      records.signIns.save({ _id: digest(token), user: _id, expires: now() + LIFETIME });
      return token;
    },
    renew(token: string) {
      // Going through `user` first means that somebody made inactive can't prolong a sign-in,
      // though `find` alone would still return it.
      const signIn = user(token) && find(token);
      if (signIn) records.signIns.save({ ...signIn, expires: now() + LIFETIME });
      return Boolean(signIn);
    },
    end(token: string) {
      records.signIns.remove(digest(token));
    },
  };
}
