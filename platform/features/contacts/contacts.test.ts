import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import type { AvailabilityChange } from '../../../src/protocol/contacts.ts';
import { connectClient, request, restOf, signIn, startPlatform, type TestPlatform } from '../../testing.ts';

vi.setConfig({ testTimeout: 20_000 });

let platform: TestPlatform;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const as = async (name: string) => restOf(platform, await signIn(platform, name));

test('a list fits the contacts of one account, and is one too short for another', async () => {
  const [expert, lead] = [await as('expert'), await as('lead')];
  expect(await expert('GET /api/users/me/contacts/metadata')).toEqual({ count: 100 });
  expect(await lead('GET /api/users/me/contacts/metadata')).toEqual({ count: 101 });

  const byInitial = await expert('GET /api/users/me/contacts?groupBy=:groupBy', { groupBy: 'alphabetical' });
  expect(Object.keys(byInitial)).toEqual(Object.keys(byInitial).toSorted());
  expect(Object.values(byInitial).flat()).toHaveLength(100);
  const byTeam = await expert('GET /api/users/me/contacts?groupBy=:groupBy', { groupBy: 'team' });
  expect(Object.keys(byTeam)).toEqual(['Service center', 'Field service']);
  const teams = await expert('GET /api/users/me/contacts?groupBy=team&sortBy=team');
  expect(teams[1]).toMatchObject({ name: 'Field service', user: byTeam['Field service'] });
});

test('contacts are found by name or address, and show nothing of the account behind them', async () => {
  const expert = await as('expert');
  const query = { search: 'LEAD', limit: 5, field: 'name, email' };
  const [lead] = await expert('GET /api/users/me/contacts/', { query });
  expect(lead).toMatchObject({ name: 'Lea Lead', onlineStatus: { online: false } });
  expect(lead).not.toHaveProperty('password');
  expect(lead).not.toHaveProperty('pushInfo');
});

test('an administrator at work, who takes no calls, does not show as reachable', async () => {
  const admin = await connectClient(platform, { token: await signIn(platform, 'admin') });
  const contacts = await (await as('expert'))('GET /api/users/me/contacts/');
  expect(contacts.find(({ _id }) => _id === 'admin')?.onlineStatus?.online).toBe(false);
  admin.socket.disconnect();
});

test('who takes a colleague’s calls, and comes or goes, changes how that one can be reached', async () => {
  const technician = await connectClient(platform, { token: await signIn(platform, 'technician') });
  for (const way of ['forward', 'USERNOTPRESENT']) {
    const expert = await connectClient(platform, { token: await signIn(platform, 'expert') });
    if (way !== 'forward') expert.socket.disconnect();
    await technician.until(() =>
      technician.heard.some(
        ({ event, payload }) =>
          event === 'availabilty:updated' &&
          (payload as AvailabilityChange).user === 'lead' &&
          (payload as AvailabilityChange).onlineStatus?.way === way,
      ),
    );
  }
  technician.socket.disconnect();
});

test('an availability is saved, told to the others, and counts from then on', async () => {
  const token = await signIn(platform, 'technician');
  const outsider = await connectClient(platform, { token: await signIn(platform, 'admin') });
  const colleague = await connectClient(platform, { token: await signIn(platform, 'expert') });
  const save = (body: object) =>
    request(platform, '/api/users/me/availability', { method: 'PUT', token, body });

  const presence = { weekdays: '0000000', from: null, until: null, timeZone: null };
  await save({ presence, absence: null });
  const absence = { from: new Date().toISOString(), until: '', calls_forward_to: 'expert', message: '' };
  const { data } = await save({ absence });
  expect(data).toMatchObject({ _id: 'technician', availability: { presence, absence: { until: null } } });
  await colleague.next('availabilty:updated');

  const client = await connectClient(platform, { token });
  // Whoever takes the calls of a colleague isn't led back to themselves.
  const status = { online: true, isPresent: false, isAway: true, isForwardingCalls: false };
  expect(await colleague.next('connection:userConnected')).toMatchObject({
    email: 'technician@example.com',
    onlineStatus: status,
  });
  outsider.emit('connection:ping');
  await outsider.next('connection:pong');
  const told = outsider.heard.filter(({ event }) => event === 'connection:userConnected');
  expect(told).toMatchObject([{ payload: { email: 'expert@example.com' } }]);
  for (const [reader, isForwardingCalls] of [
    ['expert', false],
    ['lead', true],
  ] as const) {
    const contacts = await (await as(reader))('GET /api/users/me/contacts/');
    const technician = contacts.find(({ _id }) => _id === 'technician');
    expect(technician?.onlineStatus).toMatchObject({ ...status, isForwardingCalls });
  }
  client.socket.disconnect();

  expect((await save({ presence: { weekdays: 'weekend' } })).status).toBe(422);
  expect((await save({ absence: { from: 'tomorrow' } })).status).toBe(422);
});
