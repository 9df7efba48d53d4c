import { describe, expect, it } from 'vitest';

import type { CustomField, FieldValue } from '../../../../protocol/customFields.ts';
import { state } from '../../../../shared/state.ts';
import { boundFaults, faultsOf, readableFields } from './rules.ts';

const field = (type: CustomField['type'], changes: Partial<CustomField> = {}): CustomField => ({
  _id: 'f1',
  type,
  required: true,
  name: { de: 'Druck', en: 'Pressure' },
  options: { minValue: '', maxValue: '' },
  for: ['machines'],
  ...changes,
});
const optional = { required: false };
const within = (minValue: number | null, maxValue: number | string) => ({ options: { minValue, maxValue } });

/** Texts read as the end of their key. */
const texts = { t: (key: string) => key.replace(/.*\./, ''), language: state('en') };

describe('a value', () => {
  const range = 'Pressure mustBeWithinRange: 1 - 10';
  it.each<[string, CustomField, FieldValue, string | undefined]>([
    ['of 0 is one', field('number'), 0, undefined],
    ['of blanks is one', field('text'), ' ', undefined],
    ['may be missing', field('text', optional), '', undefined],
    ['must be there', field('text'), '', 'Pressure fieldRequired'],
    ['must refer to something', field('reference'), [], 'Pressure fieldRequired'],
    ['must be there, in its range', field('number', within(1, 10)), null, `Pressure fieldRequired ${range}`],
    ['stays in its range, needed or not', field('number', { ...optional, ...within(1, 10) }), 11, range],
    ['reaches its highest', field('number', within(null, 10)), 10, undefined],
    ['is too high', field('number', within(null, 10)), 10.5, 'Pressure hasToBeSmallerThanMaxValue 10'],
    ['is too low', field('number', within(0, '')), -1, 'Pressure hasToBeGreaterThanMinValue 0'],
    [
      'is too early on its first day',
      field('date', { options: { minValue: new Date(2024, 3, 5, 9).toISOString(), maxValue: '' } }),
      new Date(2024, 3, 5, 8).toISOString(),
      'Pressure hasToBeGreaterThanMinValue 5 Apr 2024 09:00 AM',
    ],
    ['that is half typed', field('number', optional), Number.NaN, 'Pressure valueInvalid'],
    ['that is no date yet', field('date', optional), 'invalid', 'Pressure valueInvalid'],
  ])('%s', (_, field, value, fault) => {
    expect(faultsOf([{ field, value }], texts)).toEqual(fault ? { f1: fault } : {});
  });
});

it.each([
  ['number', 10, 1, { maxValue: 'maximumValue hasToBeGreaterThanMinValue 10' }],
  ['number', Number.NaN, '', { minValue: 'minimumValue valueInvalid' }],
  ['date', '', 'invalid', { maxValue: 'maximumValue valueInvalid' }],
  ['number', 1, 1, {}],
  ['text', '', '', {}],
] as const)('the bounds of a %s from %s to %s are judged, too', (type, minValue, maxValue, faults) => {
  expect(boundFaults(field(type, { options: { minValue, maxValue } }), texts)).toEqual(faults);
});

it('tells what the fields hold, in the language that they are named in', () => {
  const fields = [
    { field: field('number'), value: 0 },
    { field: null, value: 'deleted' },
    { field: field('text', { name: { de: '', en: 'Site' } }) },
    { field: field('date', { name: { en: 'Service' } }), value: new Date(2026, 4, 3, 8, 5).toISOString() },
    {
      field: field('reference', { name: { en: 'Teams' } }),
      value: ['A', 'B'].map((name) => ({ _id: name, name })),
    },
  ];
  expect(readableFields(fields, 'de')).toBe('Druck: 0  Site: ""  Service: 2026-05-03 08:05  Teams: A, B  ');
  expect(readableFields(undefined, 'de')).toBe('');
});
