import type { Shell } from '../../../core/shell.ts';
import type { UserEntry } from './listUsers.ts';

/** Deletes the account first: if the server refuses, the person must not have lost their teams. */
export async function deleteUser(
  { http, logger }: Pick<Shell, 'http' | 'logger'>,
  { _id, teams }: UserEntry,
): Promise<void> {
  await http.call('DELETE /api/users/:id', { id: _id });
  const leave = async (id: string) => {
    // The team is read again: somebody else may have changed its members since the list was loaded.
    const team = await http.call('GET /api/teams/:id', { id });
    const user = team.user.filter((member) => member !== _id);
    await http.call('PUT /api/teams/:id', { id, body: { team: { ...team, user } } });
  };
  await Promise.all(teams.map((team) => leave(team._id).catch(logger.error)));
}
