/*
 * Tries `successorOf` with one row per rule: what the rule says, the people there are, and the id
 * expected, or undefined if nobody qualifies.
 */
import { expect, test } from 'vitest';

import { successorOf } from './successors.ts';

/**
 * An active expert of the former owner's team, unless `fields` says otherwise; without `created`
 * they count as the oldest.
 */
const person = (_id: string, fields = {}) => ({
  ...{ _id, name: _id, email: _id, role: 'expert' as const, password: '', teams: ['press'], ...fields },
});

test.each([
  ['who is there longest', [person('new', { created: '2024-01-02' }), person('old')], 'old'],
  ['an active expert', [person('a', { inactiveSince: 1 }), person('b', { role: 'technician' })], undefined],
  [
    'somebody of the own team before others',
    [person('a', { teams: ['lathe'] }), person('b', { created: '2024-01-02' })],
    'b',
  ],
  ['one of a team that has it', [person('c', { teams: ['hall'] }), person('a', { teams: ['lathe'] })], 'a'],
  [
    'an expert of the team of whoever has it',
    [person('d', { teams: ['hall'], role: 'technician' }), person('c', { teams: ['hall'] })],
    'c',
  ],
  ['who has it alone', [person('c', { teams: ['hall'] }), person('d', { teams: ['hall'] })], 'd'],
])('what a colleague has left goes to %s', (_, users, successor) => {
  // Searched in this order: `press`, `lathe`, `d` in person, then the teams of `d`, which is how
  // `c` is found through `hall`.
  const shared = { sharedWithTeams: ['lathe'], sharedWithUsers: ['d'], formerTeams: ['press'] };
  expect(successorOf(shared, users)?._id).toBe(successor);
});
