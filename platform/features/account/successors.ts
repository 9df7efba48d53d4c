import type { StoredUser } from '../../core/records.ts';

interface Left {
  sharedWithUsers: string[];
  sharedWithTeams?: string[];
  /** The teams of the former owner, whose account was deleted. */
  formerTeams?: string[];
}

/**
 * The colleague who takes over what somebody has left: the longest-standing expert of their teams, else of one that it
 * is shared with, be it through a single member. Nobody gets to see what their teams don't.
 */
export function successorOf(
  { sharedWithUsers, sharedWithTeams = [], formerTeams = [] }: Left,
  users: StoredUser[],
  candidates = users,
): StoredUser | undefined {
  const experts = candidates
    .filter(({ role, inactiveSince }) => role === 'expert' && !inactiveSince)
    // The oldest accounts don't know their date.
    .toSorted((one, other) => Date.parse(one.created ?? '1970') - Date.parse(other.created ?? '1970'));
  if (experts.length === 0) return undefined;
  const among = (teams: string[]) =>
    teams.flatMap((id) => experts.find((expert) => expert.teams.includes(id)) ?? [])[0];
  const readers = users.filter(({ _id }) => sharedWithUsers.includes(_id));
  return (
    among([...formerTeams, ...sharedWithTeams]) ??
    experts.find(({ _id }) => sharedWithUsers.includes(_id)) ??
    among(readers.flatMap(({ teams }) => teams))
  );
}
