import { expect, test } from 'vitest';

import { calculateDuration, isInitiator, readCallEntry, readDate, writeCallEntry } from './callEntry.ts';
import { isEndValid, readLock, setTeamsInSelectedCall } from './detail/editRules.ts';
import { filterOf, getFilterString, NO_FILTERS, type Filters } from './list/filter.ts';

const t = (key: string) => key.split('.').at(-1) ?? '';
const callOf = (fields: object) => readCallEntry({ _id: 'a', callID: 'a', ...fields }, t);

test.each([
  ['2024-01-01T00:00:00Z', '2024-01-02T01:01:01.900Z', '25 hours 1 minutes 1 seconds'],
  ['2024-01-01T10:00:00Z', '2024-01-01T09:00:00Z', '0 hours 0 minutes 0 seconds'],
  ['2024-01-01T10:00:00Z', undefined, 'couldNotDetermine'],
  ['some day', '2024-01-01T10:00:00Z', 'couldNotDetermine'],
  ['2024-01-01T08:00:00Z', '2024-01-01T17:00:10Z', '8 hours 0 minutes 10 seconds', 3_600_000],
])('from %s to %s is "%s"', (start, end, words, emptyTime?: number) => {
  const times = { startDate: readDate(start), endDate: readDate(end), emptyTime };
  expect(calculateDuration(times, t)).toBe(words);
});

test('a record goes back with its owner, in whichever form a server names them', () => {
  const owners = [{ _id: 'u1', email: 'a@x.de' }, 'u1', undefined];
  expect(owners.map((owner) => writeCallEntry(callOf({ owner })).owner)).toEqual(['u1', 'u1', null]);
});

test('the initiator is known by the id or the address of the owner', () => {
  const call = callOf({ owner: { _id: 'u1', email: 'a@x.de' } });
  expect(['u1', 'a@x.de', 'b@x.de'].map((id) => isInitiator(call, id))).toEqual([true, true, false]);
  expect(isInitiator(callOf({}), undefined)).toBe(false);
});

test.each([
  [{ exists: true, editor: null }, 'free'],
  [{ exists: true, editor: 'me@x.de' }, 'free'],
  [{ exists: true, editor: 'you@x.de' }, 'held'],
  [{ exists: false, editor: 'you@x.de' }, 'gone'],
  [undefined, 'gone'],
])('the lock %j is %s', (lock, reading) => {
  expect(readLock(lock, { email: 'me@x.de' })).toBe(reading);
});

test('a click on a team flips it alone, also where the record names one team as a text', () => {
  const [first, second] = [
    { _id: 't1', name: 'B' },
    { _id: 't2', name: 'A' },
  ];
  const flip = (team: typeof first) => setTeamsInSelectedCall(callOf({ team: 't2' }), [first, second], team);
  expect(flip(first)).toEqual({ team: ['t1', 't2'], knowledgebase: true });
  expect(flip(second)).toEqual({ team: [], knowledgebase: false });
});

test.each([
  [new Date(15), true],
  [new Date(5), false],
  [new Date(25), false],
  [new Date(NaN), false],
  [null, false],
  [new Date(99), true],
])('between 10 and 20, with 99 stored, the end %j is valid: %s', (endDate, isValid) => {
  const call = { ...callOf({}), startDate: new Date(10), endDate };
  expect(isEndValid(call, new Date(99), new Date(20))).toBe(isValid);
});

const day = new Date(2024, 3, 5);
const all = 'knowledgebase=Show%20all&status=Show%20all';

test.each<[Partial<Filters>, string]>([
  [{ knowledgebase: 'MINE' }, 'knowledgebase=Show%20mine%20only&status=Show%20all'],
  [
    { selectedContact: 'a@x.de', team: 't1', searchText: 'R&D' },
    `searchText=R%26D&team=t1&participant=a%40x.de&${all}`,
  ],
  [
    { myDate: new Date(NaN), myDate2: new Date(2024, 3, 5, 14) },
    `dateTo=${encodeURIComponent(day.toISOString())}&${all}`,
  ],
])('the filters %j reach an export as %s', (filters, text) => {
  expect(getFilterString(filterOf({ ...NO_FILTERS, ...filters }))).toBe(text);
});
