/*
 * Answers what signed-in people ask about themselves: their record, their encryption key and their
 * teams. Each route finds the person through `signedIn` and reads the rest from the shared
 * records. `loginFor` also serves the administrators' list of users, so both show devices in the
 * same form.
 */
import type { TeamRecord, UserRecord } from '../../../src/protocol/user.ts';
import type { ApiFamily } from '../../core/api.ts';
import { forwardOf } from '../../core/people/onlineStatus.ts';
import { digest } from '../../core/people/secrets.ts';
import type { Platform } from '../../core/platform.ts';
import type { SignIn, StoredUser } from '../../core/records.ts';
import { signedIn, tokenOf } from '../../core/request.ts';

/** A client knows its own token; the other devices' stay secret, and their entries go by the digest. */
export function loginFor(token: string) {
  // Sign-ins have the digest of their token as `_id`. It is computed once here, and the returned
  // function then compares it with each entry.
  const own = digest(token);
  return ({ _id, browser, os, date }: SignIn) => ({
    token: _id === own ? token : _id,
    browser,
    os,
    date: new Date(date).toISOString(),
  });
}

/** What people may know about themselves, their devices included. */
export function ownRecord(
  user: StoredUser,
  token: string,
  { records, signIns }: Pick<Platform, 'records' | 'signIns'>,
): UserRecord {
  const logins = signIns.of(user).map(loginFor(token));
  const { absence, presence = null } = user.availability ?? {};
  // The absence holds the ID of whoever takes the calls, or null if there is nobody. It is worked
  // out at each request; without an absence the stored availability goes out as it is.
  const calls_forward_to = forwardOf(user, records.users.get)?._id ?? null;
  const availability = absence ? { presence, absence: { ...absence, calls_forward_to } } : user.availability;
  // The undefined `password` has to come after the spread to override the stored hash, and JSON
  // then leaves the key out.
  return { ...user, password: undefined, availability, logins } as UserRecord;
}

export const users: ApiFamily = (route, platform) => {
  const { records } = platform;

  route('GET /api/users/me', (c) => ownRecord(signedIn(c, platform), tokenOf(c), platform));

  route('GET /api/users/me/encryptionKey', (c) => signedIn(c, platform).encryptionKey ?? '');

  route('GET /api/users/me/teams', (c) => {
    const { teams } = signedIn(c, platform);
    const everybody = records.users.all();
    // A team ID without a record is skipped. Inactive members are left out, while the person who
    // asks is listed among the others.
    return teams.flatMap((id): TeamRecord[] => {
      const team = records.teams.get(id);
      if (!team) return [];
      const members = everybody.filter((user) => user.teams.includes(id) && !user.inactiveSince);
      return [
        { _id: id, name: team.name, user: members.map(({ _id, name, email }) => ({ _id, name, email })) },
      ];
    });
  });
};
