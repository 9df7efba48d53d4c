import { expect, test } from 'vitest';

import type { Absence } from '../../../src/protocol/availability.ts';
import type { StoredUser } from '../records.ts';
import { reachNow } from './onlineStatus.ts';

/** A Monday, at 8:30 in Berlin. */
const now = new Date('2026-07-06T06:30:00Z');
const hours = {
  weekdays: '1111100',
  from: '2026-01-05T07:00:00Z',
  until: '2026-01-05T16:00:00Z',
  timeZone: 'Europe/Berlin',
};
const working = (changes: object = {}) => ({
  availability: { presence: { ...hours, ...changes }, absence: null },
});
const absent = (absence: Partial<Absence>) => ({
  availability: {
    presence: { ...hours, weekdays: '0000011' },
    absence: { calls_forward_to: null, from: null, until: null, message: '', ...absence },
  },
});
const away = { from: '2026-07-06T06:00:00Z' };
const phone = { pushInfo: [{}] as StoredUser['pushInfo'] };
const to = (calls_forward_to: string) => absent({ calls_forward_to }).availability;

const colleagues: Record<string, Partial<StoredUser>> = {
  lea: { role: 'expert' },
  ada: { role: 'admin' },
  gone: { role: 'expert' },
  passing: { role: 'expert', availability: to('lea') },
  caller: { role: 'expert' },
};
for (const [_id, colleague] of Object.entries(colleagues)) Object.assign(colleague, { _id });
const find = (id: string) => colleagues[id] as StoredUser | undefined;

test.each<[string, Partial<StoredUser>, boolean, string]>([
  ['an administrator with a phone', { role: 'admin', ...phone }, true, 'USERNOTPRESENT'],
  ['an account of a program', { role: 'api-user' }, true, 'USERNOTPRESENT'],
  [
    'a deactivated colleague who forwards',
    { inactiveSince: 1, ...absent({ calls_forward_to: 'lea' }) },
    true,
    'USERNOTPRESENT',
  ],
  ['who forwards, away on a free day', absent({ ...away, calls_forward_to: 'lea' }), false, 'forward'],
  [
    'who forwards to nobody who takes calls',
    absent({ ...away, calls_forward_to: 'ada' }),
    true,
    'USERABSENCE',
  ],
  ['who forwards to somebody who forwards', { availability: to('passing') }, false, 'forward'],
  ['who forwards to nobody who is there', { availability: { absence: to('gone').absence } }, true, 'present'],
  ['who forwards to the caller', { availability: { absence: to('caller').absence } }, true, 'present'],
  ['who is away', absent(away), true, 'USERABSENCE'],
  ['who works now where they are', working(), true, 'present'],
  ['who still has their Sunday', working({ timeZone: 'Pacific/Honolulu' }), true, 'USERNOTPRESENT'],
  ['whose phone can be woken', phone, false, 'present'],
  ['who has neither line nor phone', {}, false, 'USERNOTPRESENT'],
])('a call leads where it should for somebody %s', (_, person, isConnected, way) => {
  const isOnline = ({ _id = '' }) => (_id ? !['gone', 'passing'].includes(_id) : isConnected);
  const status = reachNow({ role: 'expert', ...person }, { isOnline, find, caller: 'caller', now });
  expect(status.way).toBe(way);
  const isThere = status.online || status.hasPush || status.isForwardingCalls;
  if (way === 'USERNOTPRESENT') expect(isThere && status.isPresent).toBe(false);
});
