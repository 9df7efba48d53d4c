import { expect, it } from 'vitest';

import type { ScheduledCall } from '../../../../protocol/sessions.ts';
import { choicesOf, filter, filtersOf, group, toggleYear } from './agendaRules.ts';

const call = (title: string, startDate: string, more: Partial<ScheduledCall> = {}) =>
  ({ title, startDate, owner: { _id: 'erik', name: 'Erik Expert' }, ...more }) as ScheduledCall;

const calls = [
  call('Afternoon', '2025-03-03T14:00'),
  call('Undated', 'soon'),
  call('Morning', '2025-03-03T09:00'),
  call('February', '2025-02-28T23:30'),
  call('A year before', '2024-03-03T09:00'),
];

it('orders by month, day and start, and leaves out what has no date', () => {
  const months = group(filter(calls, filtersOf(calls), ''));
  expect(
    months.map(({ year, month, days }) => [
      year,
      month,
      days.map((day) => day.calls.map(({ title }) => title)),
    ]),
  ).toEqual([
    [2024, 2, [['A year before']]],
    [2025, 1, [['February']]],
    [2025, 2, [['Morning', 'Afternoon']]],
  ]);
});

it('finds by title or owner, within the chosen years', () => {
  const only2024 = toggleYear(filtersOf(calls), '2025', '2025');
  expect(filter(calls, filtersOf(calls), 'NOON')).toEqual([calls[0]]);
  expect(filter(calls, only2024, 'erik')).toEqual([calls[4]]);
});

it.each([
  ['2025', [false, true]],
  ['2024', [true, false]],
  ['2030', [false, true]],
])('keeps a year on when the last is switched off in %s', (thisYear, enabled) => {
  const none = toggleYear(toggleYear(filtersOf(calls), '2024', thisYear), '2025', thisYear);
  expect(none.map((year) => year.enabled)).toEqual(enabled);
});

it.each([
  ['erik', '08:44', false, true],
  ['erik', '08:45', true, false],
  ['erik', '10:00', true, true],
  ['tara', '10:00', true, false],
  ['stranger', '09:00', false, false],
])('offers %s at %s: join %s, change %s', (user, time, canJoin, canChange) => {
  const invitations = ['erik', 'tara'].map((_id) => ({ inviteID: _id, user: { _id, name: '', email: '' } }));
  const planned = call('', '2025-03-03T09:00', {
    unlockDate: '2025-03-03T08:45',
    targetEndDate: '2025-03-03T10:00',
    invitations,
  });
  expect(choicesOf(planned, user, Date.parse(`2025-03-03T${time}`))).toEqual({ canJoin, canChange });
});
