import { expect, it } from 'vitest';

import type { ServiceInvitation } from '../../../../protocol/calls.ts';
import {
  enteredInvitation,
  missingField,
  parseInvitation,
  searchOf,
  withInvitation,
} from './provideRules.ts';

const all = { invite_via: { sms: true, contact: true, email: true } };
const tom: ServiceInvitation = {
  type: 'contacts',
  value: { _id: 't', name: 'Tom', email: 'tom@example.com' },
};

it.each([
  ['Jane@Example.com ', { type: 'email', value: 'Jane@Example.com' }],
  ['"j m"@[10.0.0.1]', { type: 'email', value: '"j m"@[10.0.0.1]' }],
  ['+1 202 555-0143', { type: 'phone', value: '+12025550143' }],
  ['0049 171 1234567', { type: 'phone', value: '00491711234567' }],
  ['call +491711234567', null],
  ['0171 1234567', null],
  ['+999 171 1234567', null],
  ['+49 171', null],
  ['jane@example', null],
  ['jane..m@example.com', null],
  ['Jane Miller', null],
])('reads "%s"', (typed, invitation) => {
  expect(parseInvitation(typed, all)).toEqual(invitation);
});

it('takes nothing by a way that is switched off', () => {
  expect(parseInvitation('jane@example.com', { invite_via: { sms: true } })).toBeNull();
  expect(parseInvitation('+491711234567', { invite_via: { email: true } })).toBeNull();
});

it.each([
  ['Jane ', 'Jane'],
  ["O'Neil-Smith", "O'Neil-Smith"],
  ['Пётр', 'Пётр'],
  ['王伟', '王伟'],
  ['สมศักดิ์', 'สมศักดิ์'],
  ['tom@example.com', 'tom@example.com'],
  ['tom@exam', ''],
  ['R2', ''],
  [`${'a.'.repeat(50_000)}@`, ''],
])('searches what is a name or an address (%#)', (typed, search) => {
  expect(searchOf(typed)).toBe(search);
});

it('invites on Enter the one contact that this text found, not that of an earlier search', () => {
  const found = { contacts: [tom], search: 'Tom' };
  expect(enteredInvitation('Tom ', found, all)).toBe(tom);
  expect(enteredInvitation('jane@example.com', found, all)).toEqual({
    type: 'email',
    value: 'jane@example.com',
  });
  expect(enteredInvitation('Tom', { ...found, contacts: [tom, tom] }, all)).toBeNull();
});

it('invites nobody twice, as contact and by address', () => {
  expect(withInvitation([tom], { type: 'email', value: 'tom@example.com' })).toEqual([tom]);
});

it('misses the first required field that is offered', () => {
  const needed = { enabled: true, required: true };
  const config = { ref_data: { tags: { required: true }, title: needed, description: needed } };
  expect(missingField(config, { tags: [], title: ' ', description: '' })).toBe('title');
  expect(missingField(config, { tags: [], title: 'Pump', description: 'Leaks' })).toBeUndefined();
});
