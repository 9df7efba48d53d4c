import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { request, restOf, signIn, startPlatform, type TestPlatform } from '../../testing.ts';

let platform: TestPlatform;
beforeEach(async () => {
  platform = await startPlatform();
});
afterEach(() => platform.close());

const ask = async (invitations: object[], uuid?: string) =>
  request(platform, '/api/v1/calls', {
    token: await signIn(platform, 'expert'),
    body: { participants: [], obj: true, callData: { title: 'Pump', invitations }, uuid },
  });
const create = (...invitations: object[]) => ask(invitations);

async function sent() {
  const folder = join(platform.folder, 'mails');
  const names = await readdir(folder).catch(() => []);
  return (await Promise.all(names.map((name) => readFile(join(folder, name), 'utf8')))).toSorted();
}

test('an address gets one mail with the link, and a number an SMS', async () => {
  const { data } = await create(
    { type: 'email', value: 'Jane@example.org' },
    { type: 'email', value: 'jane@example.org' },
    { type: 'phone', value: '+491711234567' },
  );
  const { callID, defaultInvitationID } = data as Record<string, string>;
  const messages = await sent();
  expect(messages.map((text) => text.split('\n')[0])).toEqual(['To: +491711234567', 'To: jane@example.org']);
  for (const text of messages)
    expect(text).toContain(`${platform.address}/join/${callID}/${defaultInvitationID}`);
});

test('a request that comes again because its answer got lost makes no second call and invites nobody twice', async () => {
  const jane = [{ type: 'email', value: 'jane@example.org' }];
  const [first, again, other] = [await ask(jane, 'one'), await ask(jane, 'one'), await ask(jane, 'other')];
  expect(again).toMatchObject({ status: 200, data: first.data });
  expect(other.data).not.toEqual(first.data);
  expect(await sent()).toHaveLength(2);

  // Somebody who was asked an hour ago doesn't wait any more.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60 * 60_000);
  const later = await ask(jane, 'other');
  clock.mockRestore();
  expect(later.data).not.toEqual(other.data);
  expect(await sent()).toHaveLength(3);
});

/** What the technician reads of a call: the invitation into it, or that they have missed it. */
async function newsOf(callID: string) {
  const technician = restOf(platform, await signIn(platform, 'technician'));
  const news = await technician('GET /api/users/me/notifications');
  return news.flatMap((one) => {
    const isNew = Date.now() - Date.parse(one.date) < 30_000;
    const isInvitation = one.category === 'conference_invite' && one.metadata.call === callID;
    return isInvitation || (one.category === 'missed_call' && isNew) ? one.category : [];
  });
}

test('whoever has begun a call can give it up, and the invitation becomes a missed call', async () => {
  const { data } = await create({ type: 'contacts', value: { _id: 'technician' } });
  const { callID } = data as Record<string, string>;
  const end = async (name: string) =>
    request(platform, `/api/callControl/${callID}`, {
      method: 'DELETE',
      token: await signIn(platform, name),
    });
  expect([(await end('technician')).status, await newsOf(callID!)]).toEqual([403, ['conference_invite']]);
  expect([(await end('expert')).status, await newsOf(callID!)]).toEqual([200, ['missed_call']]);
});

test('nobody is led into a call later whose maker never came, as when the answer got lost', async () => {
  const timers = vi.spyOn(globalThis, 'setTimeout');
  const { data } = await create({ type: 'contacts', value: { _id: 'technician' } });
  const { callID } = data as Record<string, string>;
  const due = timers.mock.calls.filter(([, after]) => after === 5 * 60_000);
  timers.mockRestore();
  for (const [act] of due) act();
  expect(await newsOf(callID!)).toEqual(['missed_call']);
});

test.each([
  { type: 'email', value: 'jane@example.org\nBcc: all@example.org' },
  { type: 'phone', value: 'call me' },
  { type: 'contacts', value: { _id: 'nobody-of-my-teams' } },
])('nobody is invited when an entry is not sound: %j', async (invitation) => {
  expect((await create({ type: 'email', value: 'jane@example.org' }, invitation)).status).toBe(400);
  expect(await sent()).toEqual([]);
});
