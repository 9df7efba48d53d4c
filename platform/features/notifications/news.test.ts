/*
 * Follows notifications and announcements from the action that causes them to the people who hear
 * or read them. Live clients listen while requests change the records, so a client must be
 * connected before the action whose event it awaits. One platform serves the tests of the file,
 * and each test looks for its own records by id or title, as others may be there.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import { connectClient, request, signIn, startPlatform, type TestPlatform } from '../../testing.ts';

// Signing in and waiting for live events takes time, so the tests get longer than the default of
// five seconds.
vi.setConfig({ testTimeout: 20_000 });

let platform: TestPlatform;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

/**
 * Returns the bare response, since these tests look at the status and not at the content.
 */
const send = (method: string, path: string, token: string) =>
  fetch(`${platform.address}${path}`, { method, headers: { Authorization: `Bearer ${token}` } });

const LIST = '/api/users/me/notifications';

test('a colleague asked into a call is told at once, and reads and removes the notification', async () => {
  const technician = await signIn(platform, 'technician');
  // Connected before the call is made, as the notification goes out at once.
  const client = await connectClient(platform, { token: technician });
  const { data: call } = await request(platform, '/api/v1/calls', {
    token: await signIn(platform, 'expert'),
    body: { callData: { invitations: [{ type: 'contacts', value: { _id: 'technician' } }] } },
  });
  const notification = await client.next('notification:new');
  expect(notification).toMatchObject({
    category: 'conference_invite',
    is_read: false,
    user: { _id: 'technician' },
    metadata: { call: call.callID, inviteID: call.defaultInvitationID, partner: { name: 'Erik Expert' } },
  });

  const own = `${LIST}/${notification._id}`;
  // The stranger tries first, while the notification still exists. A 404 after the owner's removal
  // would prove nothing.
  const stranger = await signIn(platform, 'lead');
  expect((await send('DELETE', own, stranger)).status).toBe(404);
  expect((await send('PUT', own, technician)).status).toBe(200);
  // The second time it is already read, so nothing changes and the answer is 304.
  expect((await send('PUT', own, technician)).status).toBe(304);
  expect((await send('DELETE', own, technician)).status).toBe(200);
  const { data: left } = await request(platform, LIST, { token: technician });
  expect(left.map(({ _id }: { _id: string }) => _id)).not.toContain(notification._id);
});

test('who is not there for a service session reads who called', async () => {
  const customer = await connectClient(platform, { token: await signIn(platform, 'technician') });
  const expert = await connectClient(platform, { token: await signIn(platform, 'lead') });
  // In the first round the customer joins, so no call is missed. In the second the expert hangs up
  // alone, which must leave a notification.
  for (const isThere of [true, false]) {
    const { serviceId, password } = customer;
    expert.emit('callControl:establishServiceSession', { serviceId, password });
    const { callID, defaultInvitationID } = await expert.next('callControl:serviceSessionRequested');
    await expert.join(callID, defaultInvitationID);
    if (isThere) {
      await customer.join(callID, defaultInvitationID);
      customer.act(callID, 'hang_up');
    }
    expert.act(callID, 'hang_up');
  }
  const { category, metadata } = await customer.next('notification:new');
  expect([category, metadata.partner.id]).toEqual(['missed_call', 'lead@example.com']);
  // `next` has taken the one from the second round. Anything left would mean that the answered
  // call was reported too.
  expect(customer.heard.filter(({ event }) => event === 'notification:new')).toEqual([]);
});

test('announcements reach those whom they concern, and only administrators write them', async () => {
  const admin = await signIn(platform, 'admin');
  const guest = await connectClient(platform);
  const path = '/api/announcements';
  // Without a token it asks as a visitor who isn't signed in.
  const titles = async (token = '') =>
    (await request(platform, `${path}/active`, { token })).data.map(({ title }: { title: string }) => title);

  const form = { title: 'For experts', text: 'Hello', activate: true, allRoles: false, roles: ['expert'] };
  expect(
    (await request(platform, path, { body: form, token: await signIn(platform, 'expert') })).status,
  ).toBe(403);
  const { data: saved } = await request(platform, path, { body: form, token: admin });
  // The guest hears of the change although the announcement is meant for experts: the event tells
  // clients to look again, and the list decides what they see.
  await guest.next('announcement:update');
  expect(await titles(await signIn(platform, 'expert'))).toContain('For experts');
  expect(await titles()).not.toContain('For experts');

  // Keeps the id of the saved announcement, so this changes it instead of adding a second one.
  const opened = { ...saved, title: 'For everybody', allRoles: true, roles: [] };
  await request(platform, path, { body: opened, token: admin });
  expect(await titles()).toContain('For everybody');

  // Ends now and asks for deletion, so the announcement must be gone even from the administrator's
  // full list.
  const ended = { ...opened, end: new Date().toISOString(), delete: true };
  await request(platform, path, { body: ended, token: admin });
  expect((await request(platform, `${path}/`, { token: admin })).data).not.toContainEqual(
    expect.objectContaining({ _id: saved._id }),
  );
});
