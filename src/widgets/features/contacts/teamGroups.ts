import type { TeamRecord } from '../../../protocol/user.ts';

export type TeamUser = TeamRecord['user'][number];

interface TeamGroup {
  id: string;
  text: string;
  users: readonly TeamUser[];
}

/** Everybody once, however many teams they are in. */
function withoutRepeats(users: readonly TeamUser[]): TeamUser[] {
  const seen = new Set<string>();
  return users.filter(({ _id }) => !seen.has(_id) && seen.add(_id));
}

/** What the list can be narrowed to: all, those who aren't in the user's teams, and each team. */
export const teamGroups = (
  teams: readonly TeamRecord[],
  others: readonly TeamUser[],
  t: (key: string) => string,
): TeamGroup[] => [
  {
    id: 'all',
    text: t('reusable.list.contactsList.allTeamUsers'),
    users: withoutRepeats(teams.flatMap(({ user }) => user)),
  },
  { id: 'disabled', text: t('reusable.list.contactsList.disabledTeamUsers'), users: others },
  ...teams.map(({ _id, name, user }) => ({ id: _id, text: name, users: user })),
];
