import { expect, it } from 'vitest';

import type { AvailabilityRecord } from '../../protocol/availability.ts';
import type { OnlineStatus } from '../../protocol/contacts.ts';
import { reachOf } from './reach.ts';

/** A Monday. */
const NOW = new Date('2026-12-21T12:00:00Z');
const after = (minutes: number) => new Date(NOW.getTime() + minutes * 60_000).toISOString();
const awayFrom = (from: string, until = '') => ({
  absence: { calls_forward_to: null, from, until, message: '' },
});
const works = (weekdays: string) => ({
  presence: { weekdays, from: null, until: null, timeZone: 'Europe/Berlin' },
});

const there: OnlineStatus = {
  online: true,
  hasPush: false,
  activeInApp: true,
  isForwardingCalls: false,
  isPresent: true,
  isAway: false,
};
const gone = { online: false, activeInApp: false };

type Row = [string, Partial<OnlineStatus>, Partial<AvailabilityRecord> | undefined, string, boolean];

it.each<Row>([
  ['is there', {}, undefined, 'online', true],
  ['has left', gone, undefined, 'offline', false],
  ['has a phone', { ...gone, hasPush: true }, undefined, 'online', true],
  ['has left and forwards calls', { ...gone, isForwardingCalls: true }, undefined, 'offline', true],
  ['does not work now', { isPresent: false }, undefined, 'offline', false],
  ['is away for 59 minutes', { isAway: true }, awayFrom(after(0), after(59)), 'away', true],
  ['is away for 61 minutes', { isAway: true }, awayFrom(after(0), after(61)), 'longaway', true],
  ['is away without an end', { isAway: true }, awayFrom(after(0)), 'away', true],
  ['is away for reasons unknown', { isAway: true }, undefined, 'longaway', true],
  // From servers that count as this client does, only the clock decides what the record leaves open.
  [
    'has been away until now',
    { isAway: true, way: 'USERABSENCE' },
    awayFrom(after(-9), after(-1)),
    'online',
    true,
  ],
  ['has gone since', { way: 'present' }, awayFrom(after(-1)), 'away', true],
  ['has begun to work', { isPresent: false, way: 'USERNOTPRESENT' }, works('1000000'), 'online', true],
  ['has stopped working', { way: 'present' }, works('0111111'), 'offline', false],
  [
    'forwards calls after work',
    { isForwardingCalls: true, way: 'forward' },
    works('0111111'),
    'offline',
    false,
  ],
])('tells how somebody can be reached who %s', (_, status, availability, mark, isAbleToCall) => {
  const person = { availability, onlineStatus: { ...there, ...status } };
  expect(reachOf(person, NOW)).toMatchObject({ status: mark, isAbleToCall });
});

it('calls nobody of whom the server tells nothing', () => {
  expect(reachOf({}, NOW)).toMatchObject({ status: 'offline', isAbleToCall: false });
});
