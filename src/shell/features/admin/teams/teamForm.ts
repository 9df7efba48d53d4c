import type { ListedUser, Team } from '../../../../protocol/administration.ts';
import { hasText } from '../../../../shared/rules/searchable.ts';
import type { Feature } from '../../../core/catalogue/feature.ts';

export type MemberFilter = 'all' | 'members' | 'others';

/** What somebody has changed. Everything else is the server's, however often it is read anew. */
interface TeamDraft {
  name: string;
  allowHololens: boolean;
  /** By user id, whether the person shall be a member from now on or no longer. */
  members: Record<string, boolean>;
  /** The same for the features. */
  features: Record<string, boolean>;
}

export const draftOf = ({ name = '', allowHololens = false }: Partial<Team>): TeamDraft => ({
  name,
  allowHololens,
  members: {},
  features: {},
});

/** A program that signs in. */
export const isApiUser = ({ role }: ListedUser) => role === 'api-user';

const idsOf = ({ user = [], apiUsers = [] }: Partial<Team>) => [...user, ...apiUsers];

export function memberIds(team: Partial<Team>, { members }: Pick<TeamDraft, 'members'>): Set<string> {
  const ids = new Set(idsOf(team));
  for (const [id, isMember] of Object.entries(members)) {
    if (isMember) ids.add(id);
    else ids.delete(id);
  }
  return ids;
}

export function isListed(
  { name, email, role }: ListedUser,
  text: string,
  filter: MemberFilter,
  isMember: boolean,
): boolean {
  const isFound = hasText([name, email, role], text);
  return isFound && (filter === 'all' || isMember === (filter === 'members'));
}

/**
 * What is sent. All that the editor doesn't show goes back as it came: fields of the server's own, members who could not
 * be loaded, and the features when theirs could not. People who only administrate belong to no team.
 */
export function bodyOf(
  team: Partial<Team>,
  draft: TeamDraft,
  users: readonly ListedUser[],
  offered: readonly Pick<Feature, 'id' | 'isEnabled'>[] | undefined,
): Partial<Team> {
  const roles = new Map(users.map(({ _id, role }) => [_id, role]));
  const isApi = (id: string) =>
    roles.has(id) ? roles.get(id) === 'api-user' : team.apiUsers?.includes(id) === true;
  const ids = [...memberIds(team, draft)].filter((id) => roles.get(id) !== 'admin');
  const features = offered?.map(({ id, isEnabled }) => ({
    id,
    isEnabled: draft.features[id] ?? isEnabled === true,
  }));
  return {
    ...team,
    name: draft.name,
    allowHololens: draft.allowHololens,
    user: ids.filter((id) => !isApi(id)),
    apiUsers: ids.filter(isApi),
    ...(features && { features }),
  };
}
