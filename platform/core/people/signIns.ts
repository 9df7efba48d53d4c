import type { SsoInfo } from '../../../src/protocol/user.ts';
import type { Records, SignIn, StoredUser } from '../records.ts';
import { writeIfRoom } from '../space.ts';
import { DAY, HOUR } from '../time.ts';
import { deviceName } from './deviceName.ts';
import type { Presence } from './presence.ts';
import { digest, newToken } from './secrets.ts';

const LIFETIME = 7 * DAY;

export type SignIns = ReturnType<typeof createSignIns>;

/** Sign-ins by token. One ends seven days after its last use, and never while its client is there. */
export function createSignIns(
  records: Pick<Records, 'users' | 'signIns'>,
  presence: Pick<Presence, 'all' | 'onLeave' | 'signedOut'>,
) {
  const now = () => Date.now();

  const isOver = ({ _id, expires }: SignIn) =>
    expires <= now() && !presence.all().some(({ signIn }) => signIn === _id);

  /** Signs out, also in the clients that run with the token. */
  function endByDigest(digestOfToken: string) {
    const owner = records.users.get(records.signIns.get(digestOfToken)?.user ?? '');
    records.signIns.remove(digestOfToken);
    const pushInfo = owner?.pushInfo?.filter(({ signIn }) => signIn !== digestOfToken);
    if (pushInfo) records.users.change(owner!._id, { pushInfo });
    presence.signedOut(digestOfToken);
  }

  function endExpired() {
    for (const signIn of records.signIns.all()) {
      // Data folders of earlier versions hold sign-ins without a date.
      if (isOver(signIn) || !signIn.date) endByDigest(signIn._id);
    }
  }
  endExpired();
  const clock = setInterval(endExpired, HOUR).unref();

  /** Written down once an hour at most. */
  function lengthen({ _id, expires }: SignIn) {
    if (expires > now() + LIFETIME - HOUR) return;
    writeIfRoom(() => records.signIns.change(_id, { expires: now() + LIFETIME }));
  }

  presence.onLeave((_, __, { signIn }) => {
    const left = signIn && records.signIns.get(signIn);
    if (left) lengthen(left);
  });

  function find(token: string) {
    const signIn = records.signIns.get(digest(token));
    if (!signIn || isOver(signIn)) return undefined;
    lengthen(signIn);
    return signIn;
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
        .filter((signIn) => !isOver(signIn))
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
      writeIfRoom(() => records.users.change(_id, { lastLogin: new Date().toISOString(), numberOfLogins }));
      return token;
    },
    endByDigest,
    stop: () => clearInterval(clock),
  };
}
