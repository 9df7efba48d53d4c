import { expect, test } from 'vitest';

import type { AvailabilityRecord } from '../../../protocol/availability.ts';
import { exceededWorkingHours } from '../../../shared/rules/availability.ts';
import { defaultAbsence, defaultPresence, draftOf, faultOf, recordOf } from './settingsDraft.ts';

const stored: AvailabilityRecord = {
  presence: {
    weekdays: '1111100',
    from: new Date('2026-06-01T08:00:00').toISOString(),
    until: new Date('2026-06-01T17:00:00').toISOString(),
    timeZone: null,
  },
  absence: {
    calls_forward_to: 'kim',
    from: '2026-12-21T08:00:00.000Z',
    until: '2026-12-23T08:00:00.000Z',
    message: 'Back soon',
  },
};

test('saving without a change keeps what was there', () => {
  const record = recordOf(draftOf(stored), stored);
  expect(record.absence).toEqual(stored.absence);
  expect(record.presence?.weekdays).toBe('1111100');
  const outside = ['07:59', '08:00', '17:00', '17:01'].map((time) =>
    exceededWorkingHours(record, new Date(`2026-12-21T${time}:00`)),
  );
  expect(outside).toEqual([true, false, false, true]);
});

test('hours that stay keep their zone, wherever they are saved', () => {
  const travelling = { ...stored, presence: { ...stored.presence!, timeZone: 'Pacific/Honolulu' } };
  const draft = { ...draftOf(travelling), weekdays: [] };
  expect(recordOf(draft, travelling).presence).toEqual(travelling.presence);
  const { timeZone } = recordOf({ ...draft, startOfWork: '09:00' }, travelling).presence!;
  expect(timeZone).toBe(new Intl.DateTimeFormat().resolvedOptions().timeZone);
});

test('a week without a working day keeps the former ones', () => {
  expect(recordOf({ ...draftOf(stored), weekdays: [] }, stored).presence?.weekdays).toBe('1111100');
});

test('an absence without an end begins with the saving', () => {
  const now = new Date('2026-12-22T12:00:00Z');
  const { absence } = recordOf({ ...draftOf(stored), isPermanent: true }, stored, now);
  expect(absence).toMatchObject({ from: now.toISOString(), until: null });
  expect(draftOf({ absence }, now).isPermanent).toBe(true);
});

test('an absence without an end that is planned for later keeps its start', () => {
  const now = new Date('2026-12-18T12:00:00Z');
  const planned = { ...stored, absence: { ...stored.absence!, until: null } };
  const { absence } = recordOf({ ...draftOf(planned, now), startOfWork: '09:00' }, planned, now);
  expect(absence).toEqual(planned.absence);
});

test('what was reset is gone', () => {
  const reset = { ...draftOf(stored), ...defaultPresence(), ...defaultAbsence() };
  const { presence, absence } = recordOf(reset, { ...stored, absence: null });
  expect(presence).toMatchObject({ weekdays: '1111111', from: null, until: null });
  expect(absence).toBeNull();
});

const noon = new Date('2026-12-21T12:00:00');
const never = new Date(Number.NaN);

test.each([
  [{ from: noon, until: noon }, 'until'],
  [{ from: noon, until: never }, 'until'],
  [{ from: never, until: null }, 'from'],
  [{ from: noon, until: null }, undefined],
  [{ isPermanent: true, from: noon, until: noon }, undefined],
  [{ startOfWork: '08:00' }, 'endOfWork'],
  [{ endOfWork: '17:00' }, 'startOfWork'],
])('finds the date that cannot be saved in %o', (changes, fault) => {
  expect(faultOf({ ...draftOf(), ...changes })).toBe(fault);
});
