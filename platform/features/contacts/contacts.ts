import type { ContactGroups, ContactRecord, OnlineStatus } from '../../../src/protocol/contacts.ts';
import type { UserRecord } from '../../../src/protocol/user.ts';
import { exceededWorkingHours, isAway, isForwardingCalls } from '../../../src/shared/availability.ts';
import type { Presence } from '../../core/presence.ts';
import type { Records, StoredUser } from '../../core/records.ts';
import type { Colleagues } from './colleagues.ts';

/** How somebody can be reached now. `online` says whether one of their clients is there. */
export const onlineStatusOf = (
  { availability, pushInfo = [] }: Pick<UserRecord, 'availability' | 'pushInfo'>,
  online: boolean,
): OnlineStatus => ({
  online,
  hasPush: pushInfo.length > 0,
  activeInApp: online,
  isForwardingCalls: isForwardingCalls(availability),
  isPresent: !exceededWorkingHours(availability),
  isAway: isAway(availability),
});

const byName = (a: ContactRecord, b: ContactRecord) => a.name.localeCompare(b.name);

export type Contacts = ReturnType<typeof createContacts>;

/** The people whom a user can reach: everybody in their teams. */
export function createContacts(
  { teams, users }: Pick<Records, 'teams' | 'users'>,
  presence: Pick<Presence, 'clientOf'>,
  colleagues: Pick<Colleagues, 'isOnline'>,
) {
  const asContact = (user: StoredUser): ContactRecord => {
    const { _id, name, email, role, availability, customValues } = user;
    const isOnline = presence.clientOf(email) !== undefined || colleagues.isOnline(_id);
    return {
      _id,
      name,
      email,
      role,
      availability,
      customValues,
      onlineStatus: onlineStatusOf(user, isOnline),
    };
  };

  const membersOf = (own: StoredUser, isMember: (user: StoredUser) => boolean) =>
    users
      .all()
      .filter(
        (user) => user._id !== own._id && user.role !== 'api-user' && !user.inactiveSince && isMember(user),
      )
      .map(asContact)
      .toSorted(byName);

  const all = (own: StoredUser) =>
    membersOf(own, (user) => user.teams.some((team) => own.teams.includes(team)));

  const byTeam = (own: StoredUser) =>
    own.teams
      .flatMap((id) => teams.get(id) ?? [])
      .map(({ _id, name }) => ({ _id, name, user: membersOf(own, (user) => user.teams.includes(_id)) }));

  return {
    all,
    byTeam,
    byInitial(own: StoredUser): ContactGroups {
      const groups: ContactGroups = {};
      for (const contact of all(own)) {
        (groups[contact.name.normalize('NFD').charAt(0).toUpperCase()] ??= []).push(contact);
      }
      return groups;
    },
  };
}
