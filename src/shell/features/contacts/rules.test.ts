import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import type { ContactRecord, OnlineStatus } from '../../../protocol/contacts.ts';
import { isAbleToCall, shownIn, statusOf, withoutMembers } from './rules.ts';

const NOW = new Date('2026-12-21T12:00:00Z');
beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
});
afterEach(() => {
  vi.useRealTimers();
});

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
const awayFor = (minutes: number) => ({
  availability: {
    absence: {
      calls_forward_to: null,
      from: NOW.toISOString(),
      until: minutes ? new Date(NOW.getTime() + minutes * 60_000).toISOString() : '',
      message: '',
    },
  },
});

describe('whether somebody can be reached', () => {
  it.each([
    ['is there', {}, {}, 'online', true],
    ['has left', gone, {}, 'offline', false],
    ['has a phone', { ...gone, hasPush: true }, {}, 'online', true],
    ['has left and forwards calls', { ...gone, isForwardingCalls: true }, {}, 'offline', true],
    ['does not work now', { isPresent: false }, {}, 'offline', false],
    ['is away for 59 minutes', { isAway: true }, awayFor(59), 'away', true],
    ['is away for 61 minutes', { isAway: true }, awayFor(61), 'longaway', true],
    ['is away without an end', { isAway: true }, awayFor(0), 'away', true],
    ['is away for reasons unknown', { isAway: true }, {}, 'longaway', true],
  ])('who %s', (_, status, more, mark, isCallable) => {
    const somebody = contact('Kim', status, more);
    expect([statusOf(somebody), isAbleToCall(somebody)]).toEqual([mark, isCallable]);
  });
});

it('shows whoever can be reached first, then by name', () => {
  const group = [
    contact('away', { isAway: true }),
    contact('Gone', gone),
    contact('ben'),
    contact('free day', { isPresent: false }),
    contact('Anna'),
  ];
  expect(shownIn(group).map(({ name }) => name)).toEqual(['Anna', 'ben', 'away', 'free day', 'Gone']);
});

it('looks for names, addresses and skills, not for what nobody sees', () => {
  const kim = contact('Kim', {}, { customValues: [{ id: 'f1', value: ['Lathes'] }] });
  const found = ['KIM', '@example', 'lathe', 'id-of', 'true', 'f1'].filter(
    (text) => shownIn([kim], text).length,
  );
  expect(found).toEqual(['KIM', '@example', 'lathe']);
});

it('leaves out those who are in the call already', () => {
  const groups = { K: [contact('Kim')], L: [contact('Lee')] };
  const others = withoutMembers(groups, [{ id: 'Kim@example.com', name: 'Kim' }]);
  expect(others).toEqual({ K: [], L: groups.L });
});

it('who has no name stands in the list by their address, and an odd record takes nobody out of it', () => {
  const { name: _, ...nameless } = contact('zoe');
  const kim = { ...contact('Kim'), customValues: null };
  const groups = { '': [nameless, null, kim] as ContactRecord[] };
  const group = withoutMembers(groups, [])['']!;
  expect(shownIn(group).map(({ name }) => name)).toEqual(['Kim', 'zoe@example.com']);
});
