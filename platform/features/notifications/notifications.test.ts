import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import { connectClient, restOf, signIn, startPlatform, type TestPlatform } from '../../testing.ts';

vi.setConfig({ testTimeout: 20_000 });

let platform: TestPlatform;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const send = (method: string, path: string, token: string) =>
  fetch(`${platform.address}${path}`, { method, headers: { Authorization: `Bearer ${token}` } });

const LIST = '/api/users/me/notifications';

test('a colleague asked into a call is told at once, and reads and removes the notification', async () => {
  const technician = await signIn(platform, 'technician');
  const client = await connectClient(platform, { token: technician });
  const expert = restOf(platform, await signIn(platform, 'expert'));
  const value = { _id: 'technician', name: 'Tara Technician', email: 'technician@example.com' };
  const call = await expert('POST /api/v1/calls', {
    query: {},
    body: {
      participants: [],
      obj: true,
      callData: { title: '', description: '', tags: [], invitations: [{ type: 'contacts', value }] },
    },
  });
  const notification = await client.next('notification:new');
  expect(notification).toMatchObject({
    category: 'conference_invite',
    is_read: false,
    user: { _id: 'technician' },
    metadata: { call: call.callID, inviteID: call.defaultInvitationID, partner: { name: 'Erik Expert' } },
  });

  const own = `${LIST}/${notification._id}`;
  const stranger = await signIn(platform, 'lead');
  expect((await send('DELETE', own, stranger)).status).toBe(404);
  expect((await send('PUT', own, technician)).status).toBe(200);
  expect((await send('PUT', own, technician)).status).toBe(304);
  expect((await send('DELETE', own, technician)).status).toBe(200);
  const left = await restOf(platform, technician)(`GET ${LIST}`);
  expect(left.map(({ _id }) => _id)).not.toContain(notification._id);
});

test('who is not there for a service session reads who called', async () => {
  const customer = await connectClient(platform, { token: await signIn(platform, 'technician') });
  const expert = await connectClient(platform, { token: await signIn(platform, 'lead') });
  for (const isThere of [true, false]) {
    const { serviceId, password } = await customer.serviceInformation();
    expert.emit('callControl:establishServiceSession', { serviceId, password });
    const { callID, defaultInvitationID } = await expert.next('callControl:serviceSessionRequested');
    await expert.join(callID, defaultInvitationID);
    if (isThere) {
      await customer.join(callID, defaultInvitationID);
      customer.act(callID, 'hang_up');
      await customer.next('connection:refreshServiceInformation');
    }
    expert.act(callID, 'hang_up');
  }
  expect(await customer.next('notification:new')).toMatchObject({
    category: 'missed_call',
    metadata: { partner: { id: 'lead@example.com' } },
  });
  expect(customer.heard.filter(({ event }) => event === 'notification:new')).toEqual([]);
});
