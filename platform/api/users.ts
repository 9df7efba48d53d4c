/*
 * Answers users about themselves: their own record, and their teams with the members. Both routes
 * start from the user that `signedIn` returns.
 */
import type { TeamRecord, UserRecord } from '../../src/protocol/user.ts';
import type { StoredUser } from '../records.ts';
import type { ApiFamily } from './api.ts';
import { signedIn } from './request.ts';

function withoutSecrets(user: StoredUser): UserRecord {
  // The copy leaves the stored record as it is, and JSON drops a key that is undefined.
  return { ...user, password: undefined } as UserRecord;
}

export const users: ApiFamily = (api, platform) => {
  const { records } = platform;

  api.get('/api/users/me', (c) => c.json(withoutSecrets(signedIn(c, platform))));

  api.get('/api/users/me/teams', (c) => {
    const { teams } = signedIn(c, platform);
    const everybody = records.users.all();
    const answer = teams.flatMap((id): TeamRecord[] => {
      const team = records.teams.get(id);
      // An id without a team record adds nothing to the answer.
      if (!team) return [];
      const members = everybody.filter((user) => user.teams.includes(id) && !user.inactiveSince);
      return [
        { _id: id, name: team.name, user: members.map(({ _id, name, email }) => ({ _id, name, email })) },
      ];
    });
    return c.json(answer);
  });
};
