import { expect, test, vi } from 'vitest';

import { mergeClients } from '../live/rules.ts';
import { fetchUsage, lengthOf, timeConnectedOf } from './usageFetch.ts';
import { csvOf, moved, pointsOf, readSamples, untilNow } from './usageRules.ts';

test('of two records of a client the one that tells more wins, and the place stays', () => {
  const long = { serviceId: 123456789, emailId: 'a@example.com' };
  const other = { serviceId: '2' };
  expect(mergeClients([long, other, { serviceId: '123456789' }])).toEqual([long, other]);
  const longer = { serviceId: '123456789', emailId: 'anna@example.com' };
  expect(mergeClients([long, other, longer])).toEqual([longer, other]);
});

const sample = (date: string, more = {}) => ({
  date,
  amountOfUsers: 3,
  active: 1,
  missed: false,
  amountOfMissed: 0,
  ...more,
});

test('the chart holds the samples of its interval, both ends included', () => {
  const samples = readSamples([
    sample('2024-03-04T13:07:09Z'),
    sample('no date'),
    sample('2024-03-05T13:07:09Z', { missed: true, amountOfMissed: 1 }),
    sample('2024-03-05T13:07:10Z'),
  ]);
  const interval = { startDate: samples[0]!.date, endDate: samples[1]!.date };
  const { calls, withMissed, users } = pointsOf(samples, interval);
  const values = (points: { value: number }[]) => points.map(({ value }) => value);
  expect([calls, withMissed, users].map(values)).toEqual([[1, 1], [1, 2], [3]]);
  expect(moved(interval, -1)).toEqual({
    startDate: new Date('2024-03-03T13:07:09Z'),
    endDate: interval.startDate,
  });
  expect(untilNow(1000, 5000)).toEqual({ startDate: new Date(4000), endDate: new Date(5000) });
});

test('the CSV holds every sample with its time in Berlin, in summer two hours ahead', () => {
  const csv = csvOf(
    readSamples([
      sample('2024-03-05T13:07:09Z'),
      sample('2024-07-05T13:07:09Z', { missed: true, amountOfMissed: 1 }),
    ]),
  );
  const [head, winter, summer, end] = csv.split('\r\n');
  expect(head).toMatch(/^date, .*calls $/);
  expect(winter).toBe('2024-03-05T13:07:09.000Z,5.3.2024 14:07:09,3,1,0,0');
  expect(summer).toBe('2024-07-05T13:07:09.000Z,5.7.2024 15:07:09,3,1,1,1');
  expect(end).toBe('');
});

test('120 members are asked for in three requests, and their calls in as many; each call counts once', async () => {
  const call = vi.fn(async (key: string, { query }: { query: { userList: Set<string> } }) =>
    key === 'GET /api/users/list'
      ? [...query.userList].map((_id) => ({ _id, email: `${_id}@example.com` }))
      : [{ _id: 'shared' }, { _id: [...query.userList][0] }],
  );
  const progress = vi.fn<(percent: number) => void>();
  const members = Array.from({ length: 120 }, (_, place) => `u${place}`);
  const { rows } = await fetchUsage(
    { http: { call } as any },
    [...members, ...members],
    'calldata',
    progress,
  );
  expect(call.mock.calls.map(([, { query }]) => query.userList.size)).toEqual([50, 50, 20, 50, 50, 20]);
  expect(rows).toHaveLength(4);
  expect(progress).toHaveBeenLastCalledWith(100);
});

test('a long call counts all its hours; who never connected reads so', () => {
  expect(lengthOf({ startDate: '2024-03-05T10:00:00Z', endDate: '2024-03-06T11:03:00Z' })).toBe('25:03:00');
  expect(lengthOf({ startDate: '2024-03-05T10:00:00Z' })).toBe('');
  expect([0, 20, 10_000, undefined].map((seconds) => timeConnectedOf(seconds, 'en'))).toEqual([
    'never',
    '20 seconds',
    '3 hours',
    'never',
  ]);
});
