import type { ListedUser, Team } from '../../../../protocol/administration.ts';
import type { Tag } from '../../../../ui/Tags.tsx';
import { recordsIn } from '../../../components/records/useRecords.ts';
import type { Shell } from '../../../core/shell.ts';
import { createCustomTags } from '../../masterdata/skills/customTags.ts';
import { byName } from '../byName.ts';

/** A user with all that their row shows. Of the teams only what a search should find. */
export interface UserEntry extends ListedUser {
  teams: Pick<Team, '_id' | 'name'>[];
  tags?: Tag[];
}

/** All users by name, with their teams and skills as far as those are known. */
export async function listUsers(shell: Shell, signal: AbortSignal): Promise<UserEntry[]> {
  const { http, logger } = shell;
  const [users, teams] = await Promise.all([
    http.call('GET /api/users', { signal }),
    http
      .call('GET /api/teams', { signal })
      .then(recordsIn)
      .catch((error: unknown): Team[] => {
        if (!signal.aborted) logger.error(error);
        return [];
      }),
  ]);
  const teamsByUser = new Map<string, UserEntry['teams']>();
  for (const { _id, name, user } of teams) {
    for (const id of user ?? []) teamsByUser.set(id, [...(teamsByUser.get(id) ?? []), { _id, name }]);
  }
  const entries = recordsIn(users).map((user): UserEntry => ({
    ...user,
    teams: teamsByUser.get(user._id) ?? [],
  }));
  await new Promise((resolve) => void shell.service(createCustomTags).makeTags(entries, resolve));
  return entries.toSorted(byName);
}
