/*
 * Checks how people learn of calls they were asked into or missed, and when a phone stops getting
 * push messages. Live clients hear the events, and typed REST calls change and read the records.
 * The tests share one platform but sign in anew, because several of them end sign-ins. The last
 * table is the most delicate: its final case moves the clock and restarts the platform, so it
 * stands at the end.
 */
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';

import type { PushInfo } from '../../../src/protocol/user.ts';
import { DAY } from '../../core/time.ts';
import { connectClient, restOf, signIn, startPlatform, type TestPlatform } from '../../testing.ts';

// Covers sign-ins, live events and the restart, which can take longer than the default limit.
vi.setConfig({ testTimeout: 20_000 });

let platform: TestPlatform;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

/**
 * Gives the raw response, so that 200, 304 and 404 can be told apart.
 */
const send = (method: string, path: string, token: string) =>
  fetch(`${platform.address}${path}`, { method, headers: { Authorization: `Bearer ${token}` } });

const LIST = '/api/users/me/notifications';
const PHONE = 'PUT /api/users/me/pushInfo';

test('a colleague asked into a call is told at once, and reads and removes the notification', async () => {
  const technician = await signIn(platform, 'technician');
  const client = await connectClient(platform, { token: technician });
  const expert = restOf(platform, await signIn(platform, 'expert'));
  const value = { _id: 'technician', name: 'Tara Technician', email: 'technician@example.com' };
  // The invitation is what causes the notification; the client above must already be connected to
  // hear it.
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
  // Somebody else's attempt comes before the owner's own removal, so its 404 comes from the
  // ownership and not from a missing record.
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
  // The answered round comes first, the missed one second. So the first notification to arrive
  // must already be the one about the missed call.
  for (const isThere of [true, false]) {
    const { serviceId, password } = await customer.serviceInformation();
    expert.emit('callControl:establishServiceSession', { serviceId, password });
    const { callID, defaultInvitationID } = await expert.next('callControl:serviceSessionRequested');
    await expert.join(callID, defaultInvitationID);
    if (isThere) {
      await customer.join(callID, defaultInvitationID);
      customer.act(callID, 'hang_up');
      // The next round asks for the service information again. Waiting for this event keeps it
      // from reading the details before they are renewed.
      await customer.next('connection:refreshServiceInformation');
    }
    expert.act(callID, 'hang_up');
  }
  expect(await customer.next('notification:new')).toMatchObject({
    category: 'missed_call',
    metadata: { partner: { id: 'lead@example.com' } },
  });
  // The awaited notification is taken out by `next`, so an empty rest shows that the answered
  // round caused none.
  expect(customer.heard.filter(({ event }) => event === 'notification:new')).toEqual([]);
});

// Each case gets the token of the phone's sign-in and the body that registered the phone, and uses
// what it needs to end the connection between person and phone.
test.each<[string, (token: string, phone: PushInfo) => Promise<unknown>]>([
  ['signs out', (token) => restOf(platform, token)('POST /auth/local/logout', { body: {} })],
  [
    'is signed out there from elsewhere',
    async (token) => {
      // A second sign-in of the same person, which ends the first one by its token.
      const rest = restOf(platform, await signIn(platform, 'technician'));
      await rest('DELETE /api/users/:id/logins/', { id: 'technician', body: { token } });
    },
  ],
  [
    'signed out without a line, and somebody else signs in',
    async (_, body) => restOf(platform, await signIn(platform, 'expert'))(PHONE, { body }),
  ],
  [
    'has not come for a week',
    async () => {
      // Eight days are just past the week. Only `Date` is replaced: with timers replaced as well,
      // network and waiting would stand still.
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 8 * DAY });
      // Runs after a failure too, so the moved clock can't reach other tests.
      onTestFinished(() => void vi.useRealTimers());
      await platform.restart();
    },
  ],
])('a phone gets push messages no longer when its person %s', async (_, end) => {
  // Signs in afresh at each look, so it works after the clock has moved and the older sign-ins
  // have aged.
  const isReached = async () => {
    const lead = restOf(platform, await signIn(platform, 'lead'));
    const query = { search: 'technician@', limit: 1, field: 'email' };
    return (await lead('GET /api/users/me/contacts/', { query }))[0]?.onlineStatus?.hasPush;
  };
  // Two sign-ins of one person, one for the phone and one for a laptop. Signing out on the laptop
  // must leave the phone alone.
  const [token, laptop] = [await signIn(platform, 'technician'), await signIn(platform, 'technician')];
  const phone = { pushToken: 'phone', pushType: 'FCM', device: token };
  await restOf(platform, token)(PHONE, { body: phone });
  await restOf(platform, laptop)('POST /auth/local/logout', { body: {} });
  // Shows that the phone was reached until now, so the change below comes from the case itself.
  expect(await isReached()).toBe(true);
  await end(token, phone);
  expect(await isReached()).toBe(false);
});
