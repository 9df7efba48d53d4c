import { expect, test } from 'vitest';

import { exceededWorkingHours, isAway } from './availability.ts';

/** December 2026: the 21st is a Monday. */
const at = (day: number, time: string) => new Date(`2026-12-${day}T${time}:00`);

const MONDAY = 21;
const SATURDAY = 26;
const SUNDAY = 27;

test.each([
  ['a planned time, at its very start', { from: at(MONDAY, '12:00'), until: at(MONDAY, '13:00') }, true],
  ['a planned time, at its very end', { from: at(MONDAY, '11:00'), until: at(MONDAY, '12:00') }, true],
  ['a time that is over', { from: at(MONDAY, '10:00'), until: at(MONDAY, '11:59') }, false],
  ['a time to come', { from: at(MONDAY, '12:01') }, false],
  ['no end', { from: at(MONDAY, '11:00'), until: '' }, true],
  ['an end without a start', { until: at(SUNDAY, '12:00') }, false],
])('away with %s', (_, absence, expected) => {
  const record = JSON.parse(JSON.stringify({ absence }));
  expect(isAway(record, at(MONDAY, '12:00'))).toBe(expected);
});

const weekdays = '1111100';
const day = { weekdays, from: at(MONDAY, '08:00'), until: at(MONDAY, '17:00') };
const night = { weekdays, from: at(MONDAY, '22:00'), until: at(MONDAY, '06:00') };

test.each([
  ['before work', day, MONDAY, '07:59', true],
  ['as work begins', day, MONDAY, '08:00', false],
  ['as work ends', day, MONDAY, '17:00', false],
  ['after work', day, MONDAY, '17:01', true],
  ['on a free day', day, SATURDAY, '12:00', true],
  ['on a working day without hours', { weekdays }, MONDAY, '23:00', false],
  ['on a free Sunday without hours', { weekdays }, SUNDAY, '12:00', true],
  ['without working days', {}, SUNDAY, '12:00', false],
  ['in the first half of a night shift', night, MONDAY, '23:00', false],
  ['in the second half, on a free day', night, SATURDAY, '05:00', false],
  ['in the night after a free day', night, MONDAY, '05:00', true],
  ['in the evening of a free day', night, SATURDAY, '23:00', true],
  ['in the middle of the day before a night shift', night, MONDAY, '12:00', true],
])('outside working hours %s', (_, presence, date, time, expected) => {
  const record = JSON.parse(JSON.stringify({ presence }));
  expect(exceededWorkingHours(record, at(date, time))).toBe(expected);
});

test.each([
  ['Europe/Berlin', '2026-07-01T06:00Z', '2026-12-21T07:00Z', false],
  ['Europe/Berlin', '2026-07-01T06:00Z', '2026-12-21T06:59Z', true],
  ['Australia/Sydney', '2026-07-05T22:00Z', '2026-12-20T21:00Z', false],
  ['Australia/Sydney', '2026-07-05T22:00Z', '2026-12-25T21:00Z', true],
  ['Atlantis', '2026-07-05T12:00Z', '2026-07-06T12:00Z', false],
])('work from 8 in %s, noted at %s, is judged there at %s', (timeZone, from, now, expected) => {
  const until = new Date(Date.parse(from) + 9 * 3_600_000).toISOString();
  const presence = { weekdays, from, until, timeZone };
  expect(exceededWorkingHours({ presence }, new Date(now))).toBe(expected);
});
