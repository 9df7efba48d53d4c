/*
 * Checks the list rules on hand-made contacts: how a group is sorted and searched, and how people
 * in the call are taken out. The records start from one fully reachable status, and a test
 * overrides just the part it is about.
 */
import { expect, it } from 'vitest';

import type { ContactRecord, OnlineStatus } from '../../../protocol/contacts.ts';
import { shownIn, withoutMembers } from './rules.ts';

const there: OnlineStatus = {
  online: true,
  hasPush: false,
  activeInApp: true,
  isForwardingCalls: false,
  isPresent: true,
  isAway: false,
};

const contact = (name: string, status: Partial<OnlineStatus> = {}, more: Partial<ContactRecord> = {}) =>
  ({
    _id: `id-of-${name}`,
    name,
    email: `${name}@example.com`,
    role: 'expert',
    onlineStatus: { ...there, ...status },
    ...more,
  }) satisfies ContactRecord;

const gone = { online: false, activeInApp: false };

it('shows whoever can be reached first, then by name', () => {
  const group = [
    contact('away', { isAway: true }),
    contact('Gone', gone),
    contact('ben'),
    contact('free day', { isPresent: false }),
    contact('Anna'),
  ];
  // Not online weighs 4, not present 2 and away 1, so Anna and ben tie at 0 and go by name,
  // whatever the case of the first letter.
  expect(shownIn(group).map(({ name }) => name)).toEqual(['Anna', 'ben', 'away', 'free day', 'Gone']);
});

it('looks for names, addresses and skills, not for what nobody sees', () => {
  const kim = contact('Kim', {}, { customValues: [{ id: 'f1', value: ['Lathes'] }] });
  // The last three texts occur only in the id, the status flags and the id of the custom field,
  // none of which a search looks into.
  const found = ['KIM', '@example', 'lathe', 'id-of', 'true', 'f1'].filter(
    (text) => shownIn([kim], text).length,
  );
  expect(found).toEqual(['KIM', '@example', 'lathe']);
});

it('leaves out those who are in the call already', () => {
  const groups = { K: [contact('Kim')], L: [contact('Lee')] };
  // A member's id is compared with the contact's email, not with `_id`. The emptied group K keeps
  // its key.
  const others = withoutMembers(groups, [{ id: 'Kim@example.com', name: 'Kim' }]);
  expect(others).toEqual({ K: [], L: groups.L });
});

it('who has no name stands in the list by their address, and an odd record takes nobody out of it', () => {
  const { name: _, ...nameless } = contact('zoe');
  const kim = { ...contact('Kim'), customValues: null };
  // The order of calls matters: withoutMembers drops the null entry and fills in the missing name,
  // which shownIn needs for sorting.
  const groups = { '': [nameless, null, kim] as ContactRecord[] };
  const group = withoutMembers(groups, [])['']!;
  expect(shownIn(group).map(({ name }) => name)).toEqual(['Kim', 'zoe@example.com']);
});
