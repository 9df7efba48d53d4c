import { expect, test } from 'vitest';

import type { Absence } from '../../../protocol/availability.ts';
import {
  absenceDefaults,
  absenceOf,
  choiceOf,
  decodeWeekdays,
  encodeWeekdays,
  type AwayOption,
} from './rules.ts';

const at = (day: number, time: string) => new Date(`2026-12-${day}T${time}:00`);
const absence = (changes: Partial<Absence>) => ({ absence: { ...absenceDefaults(), ...changes } });

test('working days are kept as seven characters, Monday first', () => {
  expect(decodeWeekdays('0000011')).toEqual(['SATURDAY', 'SUNDAY']);
  expect(encodeWeekdays(['SUNDAY', 'MONDAY'])).toBe('1000001');
});

test.each<[AwayOption, string, AwayOption]>([
  ['indefinitely', '12:00', 'indefinitely'],
  ['60minutes', '12:00', '60minutes'],
  ['30minutes', '12:00', '30minutes'],
  ['30minutes', '23:30', 'today'],
  ['today', '12:00', 'today'],
  ['ownDate', '12:00', 'ownDate'],
])('%s, chosen at %s, is chosen again as %s', (option, time, expected) => {
  const now = at(21, time);
  const saved = absenceOf({ option, until: at(24, '08:00') }, undefined, now);
  expect(choiceOf({ absence: saved }, now).option).toBe(expected);
});

test('a new choice keeps the forwarding, and a message only while it applies', () => {
  const now = at(21, '12:00');
  const over = absence({ from: '2026-12-01T08:00Z', until: '2026-12-02T08:00Z', message: 'Ill' });
  const running = absence({ from: '2026-12-20T00:00Z', message: 'Ill', calls_forward_to: 'kim' });
  const choice = { option: 'indefinitely', until: null } as const;
  expect(absenceOf(choice, over, now)).toMatchObject({ until: '', message: '', calls_forward_to: null });
  expect(absenceOf(choice, running, now)).toMatchObject({ message: 'Ill', calls_forward_to: 'kim' });
});

test('saving without a choice changes nothing', () => {
  const planned = absence({ from: '2026-12-24T08:00Z', calls_forward_to: 'kim' });
  const choice = choiceOf(planned, at(21, '12:00'));
  expect(choice.option).toBe('');
  expect(absenceOf(choice, planned)).toEqual(planned.absence);
});
