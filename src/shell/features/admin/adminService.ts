import type { ListedUser, Team, UserForm } from '../../../protocol/administration.ts';
import type { ActiveCall } from '../../../protocol/usage.ts';
import { recordsIn } from '../../components/records/useRecords.ts';
import type { Shell } from '../../core/shell.ts';
import { byName } from './byName.ts';

interface RunningCall {
  id: string;
  data: ActiveCall;
}

/** Teams and users as administrators change them. Each call rejects with the server's refusal. */
export function createAdminService({ http }: Pick<Shell, 'http'>) {
  return {
    async getTeam(id: string, signal?: AbortSignal): Promise<Team> {
      const team = await http.call('GET /api/teams/:id', { id, signal });
      // Whatever else has come would empty the team when it's saved.
      if (team?._id !== id) throw new Error('The answer is not the team.');
      return team;
    },
    getTeams: async (signal?: AbortSignal): Promise<Team[]> =>
      recordsIn(await http.call('GET /api/teams/', { signal })).toSorted(byName),
    updateTeam: (team: Team) => http.call('PUT /api/teams/:id', { id: team._id, body: team }),
    createTeam: (team: Partial<Team>) => http.call('POST /api/teams/', { body: team }),
    deleteTeam: (id: string) => http.call('DELETE /api/teams/:id', { id }),
    getUsers: (signal?: AbortSignal) => http.call('GET /api/users/', { signal }),
    async getActiveCalls(signal?: AbortSignal): Promise<RunningCall[]> {
      const calls = await http.call('GET /api/callControl/activeCalls', { signal });
      if (calls && typeof calls !== 'object') throw new Error('The answer holds no calls.');
      return Object.entries(calls ?? {}).map(([id, data]) => ({ id, data }));
    },
    deleteUsers: (users: ListedUser[]) => http.call('DELETE /api/users/', { body: { users } }),
    updateUser: (user: UserForm & { _id: string }) =>
      http.call('PUT /api/users/:id', { id: user._id, body: { user } }),
    createUser: (user: UserForm) => http.call('POST /api/users/', { body: user }),
  };
}
