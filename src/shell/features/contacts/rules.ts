import type { Party } from '../../../protocol/connection.ts';
import type { ContactGroups, ContactRecord } from '../../../protocol/contacts.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { listIn } from '../../../shared/checks/listIn.ts';
import type { Status } from '../../components/StatusMark.tsx';

const HOUR = 60 * 60 * 1000;

/** More than that aren't shown in one group, and not without a search. */
export const maxDisplayItems = 100;

const isLongAwayTime = (until?: string | null): boolean =>
  Boolean(until) && new Date(until ?? '').getTime() - Date.now() > HOUR;

/** A live client, a phone or somebody who takes the calls: one of them is enough during working hours. */
export function isAbleToCall({ onlineStatus }: ContactRecord): boolean {
  if (!onlineStatus?.isPresent) return false;
  return onlineStatus.online || onlineStatus.hasPush || onlineStatus.isForwardingCalls;
}

export function statusOf({ availability, onlineStatus }: ContactRecord): Status {
  if (!onlineStatus?.isPresent) return 'offline';
  const isLong = !availability || isLongAwayTime(availability.absence?.until);
  if (onlineStatus.isAway) return isLong ? 'longaway' : 'away';
  return onlineStatus.online || onlineStatus.hasPush ? 'online' : 'offline';
}

/** What a search looks into: what one can see of a contact. */
const wordsOf = ({ name, email, role, customValues }: ContactRecord) =>
  [name, email, role, ...(customValues ?? []).flatMap((entry) => fieldsOf(entry).value)]
    .join('\n')
    .toLowerCase();

const ranks = [
  ({ onlineStatus }: ContactRecord) => onlineStatus?.online === true,
  ({ onlineStatus }: ContactRecord) => onlineStatus?.isPresent === true,
  ({ onlineStatus }: ContactRecord) => onlineStatus?.isAway !== true,
];

function byReach(a: ContactRecord, b: ContactRecord): number {
  for (const rank of ranks) {
    const order = Number(rank(b)) - Number(rank(a));
    if (order !== 0) return order;
  }
  return a.name.localeCompare(b.name, undefined, { sensitivity: 'base' });
}

/** One group as it's shown: only contacts that match, and those who can be reached come first. */
export function shownIn(group: readonly ContactRecord[], query = ''): ContactRecord[] {
  const text = query.trim().toLowerCase();
  return group
    .filter((contact) => wordsOf(contact).includes(text))
    .slice(0, maxDisplayItems)
    .toSorted(byReach);
}

/** Not every directory gives everybody a name. */
const named = (contact: ContactRecord): ContactRecord =>
  contact.name ? contact : { ...contact, name: contact.email ?? '' };

/** Leaves out the people who are in the call already. */
export function withoutMembers(groups: ContactGroups, members: readonly Party[]): ContactGroups {
  const inCall = new Set(members.map(({ id }) => id));
  const others = ([key, group]: [string, ContactRecord[]]) => [
    key,
    listIn(group)
      .filter(({ email }) => !inCall.has(email))
      .map(named),
  ];
  return Object.fromEntries(Object.entries(groups).map(others));
}
