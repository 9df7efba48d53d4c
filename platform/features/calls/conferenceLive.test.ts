import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import {
  request,
  signIn,
  startPlatform,
  startSession,
  type TestClient,
  type TestPlatform,
} from '../../testing.ts';

vi.setConfig({ testTimeout: 20_000 });

let platform: TestPlatform;

beforeAll(async () => {
  platform = await startPlatform();
});

afterAll(() => platform.close());

/** Actions are carried out in their order: once this one shows, all before it are done. */
async function settle(client: TestClient, callID: string) {
  client.act(callID, 'chat', { message: 'done' });
  await client.until(() => client.state()?.history.at(-1)?.action.name === 'chat');
}

test('who is removed is out of the call although the client stays, until somebody rings them back', async () => {
  const { expert, customer, callID } = await startSession(platform);
  expert.act(callID, 'kick', { ids: [customer.serviceId] }, [customer.serviceId]);
  expect(await customer.next('conference:action-response')).toMatchObject({
    name: 'kick_response',
    params: { userToKick: customer.serviceId },
  });

  customer.act(callID, 'timeout', { isTimedOut: false });
  customer.act(callID, 'join');
  customer.act(callID, 'request_media_information');
  await customer.next('callControl:notFoundAnymore');
  await settle(expert, callID);
  expect(expert.state()?.activeArea.participants).toHaveLength(1);

  expert.act(callID, 'reinvite', { id: customer.serviceId });
  expect(await customer.next('callControl:MULTIPOINTCALLINVITE')).toMatchObject({ body: { callID } });
  expert.act(callID, 'hang_up');
});

test('a guest rung back into a call keeps the name that was let in, though the line broke on the way', async () => {
  const { expert, customer, callID } = await startSession(platform);
  customer.act(callID, 'hang_up');
  await settle(expert, callID);
  expert.act(callID, 'reinvite', { id: customer.serviceId });
  const { from, body } = await customer.next('callControl:MULTIPOINTCALLINVITE');
  customer.emit('callControl:ACCEPTMULTIPOINTCALL', { to: from, body });
  await customer.next('callControl:multipointCallJoined');

  customer.name = 'Erik Expert';
  customer.socket.disconnect().connect();
  await customer.register('connection:reRegisterConnection');
  await customer.next('callControl:multipointCallJoined');
  await customer.enter(callID);
  const returned = await expert.until(() => expert.state()?.activeArea.participants[1]);
  expect(returned.name).toBe('Kim');
  for (const client of [expert, customer]) client.act(callID, 'hang_up');
});

test('a muted member hears who did it before the state says so', async () => {
  const { expert, customer, callID } = await startSession(platform);
  customer.heard.length = 0;
  expert.act(callID, 'mute_session', { type: 'audio' }, 'others');
  await customer.until(() => customer.state()?.activeArea.participants[1]?.live.audio.muted);
  const told = customer.heard.map(({ event }) => event).filter((event) => event.startsWith('conference:'));
  expect(told).toEqual(['conference:action-response', 'conference:state-partial']);
  for (const client of [expert, customer]) client.act(callID, 'hang_up');
});

test("the recording key goes into its owner's record, and to nobody else", async () => {
  const { expert, customer, callID } = await startSession(platform);
  expert.act(callID, 'update_user_encryption_key', { encryptionKey: 'the-secret' });
  await settle(expert, callID);
  await settle(customer, callID);
  const { data } = await request(platform, '/api/users/me', { token: await signIn(platform, 'expert') });
  expect(data).toMatchObject({ encryptionKey: 'the-secret' });
  expect(JSON.stringify([customer.heard, expert.state()])).not.toContain('the-secret');
});
