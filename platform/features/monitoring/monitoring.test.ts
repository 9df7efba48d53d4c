/*
 * Starts one platform for the file and puts questions to its monitoring routes as an
 * administrator. The first two tests set answers against each other instead of against fixed
 * numbers: the list, the statistics and the file must agree, and no user may stand in two lists.
 * The tests share the platform's records, so their order counts: the last one deletes the teams
 * that the first one filters by.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';

import type { MonitoredPeriod } from '../../../src/protocol/monitoring.ts';
import { request, restOf, signIn, startPlatform, startSession, type TestPlatform } from '../../testing.ts';

let platform: TestPlatform;
let call: ReturnType<typeof restOf>;
let token: string;
beforeAll(async () => {
  platform = await startPlatform();
  token = await signIn(platform, 'admin');
  call = restOf(platform, token);
});
afterAll(() => platform.close());

const DAY = 86_400_000;
/**
 * Each argument after the days is one list of teams. `period(430, ['field-service'],
 * ['service-center', 'partners'])` asks for calls with field-service and at least one of the other
 * two; without lists the teams are empty and set no limit.
 */
const period = (days: number, ...teams: string[][]): MonitoredPeriod => ({
  startDate: new Date(Date.now() - days * DAY).toISOString(),
  endDate: new Date().toISOString(),
  teams,
});

test.each([
  ['of 14 months', period(430)],
  ['of a month', period(30)],
  ['of one team', period(60, ['field-service'])],
  ['of two teams that met', period(430, ['field-service'], ['service-center', 'partners'])],
])('table, statistics and file hold the same calls: those %s', async (_, query) => {
  const list = await call('GET /api/monitoring/calls/list', { query });
  const statistics = await call('GET /api/monitoring/calls/usage', { query });
  const file = await call('POST /api/monitoring/calls/list/download', { query });
  const { regular = 0, planned = 0 } = statistics.callTypes!;
  // The size groups don't overlap, so their sum counts each call once, just as regular and planned
  // calls do together.
  const sizes = Object.values(statistics.numberOfParticipantsData!).reduce((sum, size) => sum + size, 0);
  expect(list.length).toBeGreaterThan(0);
  expect([statistics.numberOfCalls, regular + planned, sizes]).toEqual([
    list.length,
    list.length,
    list.length,
  ]);
  // One line is the header: three calls make four lines. `trim` takes off a closing line break,
  // which would otherwise count as a line more.
  expect(String(file).trim().split('\r\n')).toHaveLength(1 + list.length);
});

test('every user is in exactly one list', async () => {
  const query = period(30);
  const lists = await Promise.all([
    call('GET /api/monitoring/users/recent', { query }),
    call('GET /api/monitoring/users/inactive', { query }),
    call('GET /api/monitoring/users/neveractive', { query }),
  ]);
  // Empty lists would pass the comparison below without proving anything.
  expect(lists.every(({ length }) => length > 0)).toBe(true);
  const emails = lists.flat().map(({ email }) => email);
  expect(new Set(emails).size).toBe(emails.length);
  // With a start this early, everybody who was ever active counts as recent. Together with those
  // who never were, they must make up all users.
  const all = await call('GET /api/monitoring/users/recent', {
    query: { ...query, startDate: '2000-01-01' },
  });
  expect(all.length + lists[2].length).toBe(emails.length);
});

test('a call runs, then counts among the others', async () => {
  // The end lies a day ahead because the query is built before the call starts. With the present
  // moment as its end, the new call would begin after the period.
  const query = {
    teams: '' as const,
    startDate: '2010-01-01',
    endDate: new Date(Date.now() + DAY).toISOString(),
  };
  const look = () => call('GET /api/monitoring/dashboard', { query });
  const before = await look();
  const { expert, customer, callID } = await startSession(platform);
  expect(await look()).toMatchObject({ numberOfCurrentCalls: 1, numberOfCalls: before.numberOfCalls });
  expect((await call('GET /api/monitoring/users/live')).anonymous).toEqual([{ name: customer.serviceId }]);
  for (const person of [customer, expert]) person.act(callID, 'hang_up');
  // Hanging up isn't awaited, so the dashboard is asked until the call has moved from the current
  // ones to the counted ones.
  await expect.poll(look).toMatchObject({ numberOfCurrentCalls: 0, numberOfCalls: before.numberOfCalls + 1 });
});

test.each([
  ['', 'startDate=2024-01-01&endDate=2024-02-01', 401],
  ['technician', 'startDate=2024-01-01&endDate=2024-02-01', 403],
  ['admin', 'startDate=soon&endDate=2024-02-01', 422],
  ['admin', 'startDate=2024-01-01', 400],
  ['admin', 'startDate=2024-01-01&endDate=2024-02-01&teams[]=a', 400],
  ['admin', 'startDate=2024-01-01&endDate=2024-02-01&teams[]=[1]', 400],
  ['admin', 'startDate=2024-01-01&endDate=2024-02-01&teams[]=[', 400],
])('to "%s" the question %s is answered with %d', async (name, query, status) => {
  // An empty name skips the sign-in and stays empty as the token.
  const asker = name && (await signIn(platform, name));
  const answer = await request(platform, `/api/monitoring/calls/list?${query}`, { token: asker });
  expect(answer.status).toBe(status);
});

test('without teams there is none to choose', async () => {
  const teams = await call('GET /api/teams/');
  for (const { _id: id } of teams) await call('DELETE /api/teams/:id', { id });
  expect(await call('GET /api/monitoring/teams', { query: { tree: true, showEmptyFields: true } })).toEqual(
    [],
  );
});
