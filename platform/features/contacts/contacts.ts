import type { ContactGroups, ContactRecord } from '../../../src/protocol/contacts.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';

/** Whether somebody is in one of their teams, also while that account is deactivated. */
export const isInTeamOf = (own: StoredUser, { role, teams }: StoredUser) =>
  role !== 'api-user' && teams.some((team) => own.teams.includes(team));

const byName = (a: ContactRecord, b: ContactRecord) => a.name.localeCompare(b.name);

/** The people whom a user can reach: everybody in their teams. */
export function createContacts({
  records: { teams, users },
  presence,
}: Pick<Platform, 'records' | 'presence'>) {
  /** What `reader` sees of somebody. */
  const asContact = (user: StoredUser, reader?: string): ContactRecord => {
    const { _id, name, email, role, availability, customValues } = user;
    const onlineStatus = presence.reachOf(user, reader);
    return { _id, name, email, role, availability, customValues, onlineStatus };
  };

  /** The contacts in one of the user's teams, or in all of them. */
  const all = (own: StoredUser, team?: string) =>
    users
      .all()
      .filter((user) => user._id !== own._id && !user.inactiveSince && isInTeamOf(own, user))
      .filter(({ teams }) => team === undefined || teams.includes(team))
      .map((user) => asContact(user, own._id))
      .toSorted(byName);

  const byTeam = (own: StoredUser) =>
    own.teams
      .flatMap((id) => teams.get(id) ?? [])
      .map(({ _id, name }) => ({ _id, name, user: all(own, _id) }));

  return {
    asContact,
    all,
    byTeam,
    byInitial(own: StoredUser): ContactGroups {
      const groups: ContactGroups = {};
      for (const contact of all(own)) {
        const [initial = ''] = contact.name.normalize('NFD');
        (groups[initial.toUpperCase()] ??= []).push(contact);
      }
      return groups;
    },
  };
}
