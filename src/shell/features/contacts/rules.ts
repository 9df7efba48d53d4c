import type { Party } from '../../../protocol/connection.ts';
import type { ContactGroups, ContactRecord } from '../../../protocol/contacts.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { listIn } from '../../../shared/checks/listIn.ts';
import { searchable } from '../../../shared/rules/searchable.ts';
import { reachOf } from '../../components/reach.ts';

/** More than that aren't shown in one group, and not without a search. */
export const maxDisplayItems = 100;

/** What a search looks into: what one can see of a contact. */
const wordsOf = ({ name, email, role, customValues }: ContactRecord) =>
  searchable(
    [name, email, role, ...(customValues ?? []).flatMap((entry) => fieldsOf(entry).value)].join('\n'),
  );

/** Who is there comes first, then who works now, then who isn't away. */
function rankOf(contact: ContactRecord): number {
  const { online, isPresent, isAway } = reachOf(contact);
  return Number(!online) * 4 + Number(!isPresent) * 2 + Number(isAway);
}

/** One group as it's shown: only contacts that match, and those who can be reached come first. */
export function shownIn(group: readonly ContactRecord[], query = ''): ContactRecord[] {
  const text = searchable(query.trim());
  return group
    .filter((contact) => !text || wordsOf(contact).includes(text))
    .slice(0, maxDisplayItems)
    .map((contact) => ({ contact, rank: rankOf(contact) }))
    .toSorted(
      (a, b) =>
        a.rank - b.rank || a.contact.name.localeCompare(b.contact.name, undefined, { sensitivity: 'base' }),
    )
    .map(({ contact }) => contact);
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
