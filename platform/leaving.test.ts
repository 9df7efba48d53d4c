import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { UserForm } from '../src/protocol/administration.ts';
import type { FromServer } from '../src/protocol/contract.ts';
import { PLUGINS } from './plugins.ts';
import {
  connectClient,
  newUser,
  request,
  restOf,
  signIn,
  startPlatform,
  startSession,
  type TestPlatform,
} from './testing.ts';

vi.setConfig({ testTimeout: 30_000 });

let platform: TestPlatform;
let admin: ReturnType<typeof restOf>;
beforeEach(async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  platform = await startPlatform();
  admin = restOf(platform, await signIn(platform, 'admin'));
});
afterEach(() => platform.close());

async function mails() {
  const folder = join(platform.folder, 'mails');
  const names = await readdir(folder).catch(() => []);
  return Promise.all(names.map((name) => readFile(join(folder, name), 'utf8')));
}

/** Changes an account as an administrator's form does. */
async function change(id: string, changes: Partial<UserForm>) {
  const known = (await admin('GET /api/users')).find(({ _id }) => _id === id)!;
  const { name, email, role, language = 'en', team = '', hasAdminPrivileges = false } = known;
  const user: UserForm = {
    ...{ name, email, role, language, hasAdminPrivileges, generatePassword: false },
    ...{ team: { _id: team, name: '', user: [] }, inactiveSince: null, inactiveReason: null, ...changes },
  };
  expect(await admin('PUT /api/users/:id', { id, body: { user } })).toEqual({});
}

test('a new name and address take nothing away, in calls that were and in those to come', async () => {
  const rest = restOf(platform, await signIn(platform, 'expert'));
  const query = { dateFrom: '', dateTo: '', searchText: '', knowledgebase: '', status: '' };
  const found = async (participant: string) =>
    (await rest('GET /api/callControl/filteredCalls', { query: { ...query, participant } as never })).length;
  const calls = await found('technician@example.com');
  expect(calls).toBeGreaterThan(5);

  await change('technician', { email: 'tara.married@example.com' });
  await admin('POST /api/users/', { body: newUser({ email: 'technician@example.com' }) });
  expect([await found('tara.married@example.com'), await found('technician@example.com')]).toEqual([
    calls,
    0,
  ]);

  const missed = (await rest('GET /api/users/me/notifications')).flatMap((one) =>
    one.category === 'missed_call' ? (one.metadata.partner?.id ?? '') : [],
  );
  expect(new Set(missed)).toEqual(new Set(['lead@example.com', 'tara.married@example.com']));

  const [erik, tara] = await Promise.all(
    ['expert', 'tara.married'].map(async (name) =>
      connectClient(platform, { token: await signIn(platform, name) }),
    ),
  );
  await change('technician', { name: 'Tara Married', email: 'tara.married@example.com' });
  await tara!.next('account:updated');
  tara!.emit('callControl:CALLINVITE', { to: { id: 'expert@example.com' } });
  const { from } = await erik!.next('callControl:CALLINVITE');
  erik!.emit('callControl:ACCEPTCALL', { to: from });
  const { participants, callID: talk } = await erik!.next('callControl:callJoined');
  expect(participants.map(({ name }) => name)).toContain('Tara Married');

  const planned = await rest('GET /api/callControl-scheduling');
  const { callID, defaultInvitationID: inviteID } = planned.find(({ type }) => type === 'training')!;
  erik!.act(talk, 'hang_up');
  const edited = { callID: 'demo-call-0' };
  await rest('POST /api/callControl/:callID/edit', { ...edited, body: { isEditing: true } });
  await change('expert', { email: 'erik.new@example.com' });
  const lock = await rest('GET /api/callControl/:callID/edit', edited);
  expect(lock).toEqual({ exists: true, editor: 'erik.new@example.com' });
  await erik!.join(callID, inviteID);
  expect(erik!.state()?.activeArea.participants).toMatchObject([{ roles: ['moderator'] }]);
});

test('whoever is in a call stays in it when their address changes, and is rung under the new one after it', async () => {
  const { expert, customer, callID } = await startSession(platform);
  await change('expert', { email: 'erik.new@example.com' });
  const listed = (await admin('GET /api/users')).find(({ _id }) => _id === 'expert');
  expect(listed?.email).toBe('erik.new@example.com');
  const namesake = newUser({ email: 'erik.new@example.com' });
  expect(await admin('POST /api/users/', { body: namesake })).toMatchObject({
    errors: { email: { message: 'EMAILINUSE' } },
  });
  await change('expert', { name: 'Erik New' });

  expert.act(callID, 'mute_session', { type: 'audio' }, 'others');
  await customer.until(() => customer.state()?.activeArea.participants[1]?.live.audio.muted);
  const technician = await connectClient(platform, { token: await signIn(platform, 'technician') });
  expert.act(callID, 'hang_up');
  const { email } = await technician.until(() =>
    technician.heard
      .filter(({ event }) => event === 'connection:userConnected')
      .map(({ payload }) => payload as FromServer['connection:userConnected'])
      .find(({ email }) => email === 'erik.new@example.com'),
  );
  technician.emit('callControl:CALLINVITE', { to: { id: email } });
  expect((await expert.next('callControl:CALLINVITE')).to).toMatchObject({ id: email });
  expect(expert.heard.map(({ event }) => event)).not.toContain('connection:reset');
  const { name } = await restOf(platform, expert.token)('GET /api/users/me');
  expect(name).toBe('Erik New');
});

test('whoever has got a new address in a call has not missed it, and can still save its board', async () => {
  const token = await signIn(platform, 'technician');
  const { expert, customer, callID } = await startSession(platform, token);
  await change('technician', { email: 'tara.new@example.com' });
  customer.act(callID, 'hang_up');
  expert.act(callID, 'hang_up');
  const rest = restOf(platform, token);
  await vi.waitUntil(async () => (await rest('GET /api/users/me')).email === 'tara.new@example.com');
  const notifications = await rest('GET /api/users/me/notifications');
  const missed = notifications.filter(
    ({ category, date }) => category === 'missed_call' && Date.now() - Date.parse(date) < 30_000,
  );
  expect(missed).toEqual([]);
  const body = { callID, id: 'technician@example.com', data: 'data:image/png;base64,iVBORw0KGgo=' };
  expect((await request(platform, '/api/snapshots/save', { token, body })).status).toBe(200);
});

test('whose calls went to a colleague who can take none any more has them again, and is told', async () => {
  const token = await signIn(platform, 'technician');
  const [client, rest] = [await connectClient(platform, { token }), restOf(platform, token)];
  const absence = { calls_forward_to: 'expert', from: null, until: null, message: '' };
  await rest('PUT /api/users/me/availability', { body: { absence } });
  await change('expert', { inactiveSince: new Date().toISOString() });
  expect(await client.next('notification:new')).toMatchObject({
    category: 'info',
    description: expect.stringContaining('Erik Expert'),
  });
  const lead = await connectClient(platform, { token: await signIn(platform, 'lead') });
  const isReached = () => {
    lead.emit('callControl:CALLINVITE', { to: { id: 'technician@example.com' } });
    return client.next('callControl:CALLINVITE');
  };
  await isReached();
  const partners = (await rest('GET /api/chats')).flatMap(({ participants }) => participants);
  expect(partners.find(({ user }) => user?._id === 'expert')?.user?.inactive).toBe(true);

  await change('expert', {});
  expect((await rest('GET /api/users/me')).availability?.absence?.calls_forward_to).toBeNull();
  await rest('PUT /api/users/me/availability', { body: { absence } });
  await change('expert', { role: 'admin' });
  lead.emit('callControl:CALLCANCEL', { to: { id: 'technician@example.com' } });
  await client.next('callControl:CALLCANCEL');
  await isReached();
});

const period = { startDate: '2020-01-01', endDate: new Date().toISOString(), teams: [['service-center']] };
const countCalls = async () => (await admin('GET /api/monitoring/calls/list', { query: period })).length;

test('what a deleted colleague has begun goes on with others, and the past stays', async () => {
  const [lead, technician] = [await signIn(platform, 'lead'), await signIn(platform, 'technician')];
  const [lea, tara] = [restOf(platform, lead), restOf(platform, technician)];
  const client = await connectClient(platform, { token: technician });
  const shared = async () => (await tara('GET /api/instructions/')).map(({ _id, creator }) => [_id, creator]);
  const titles = async () => (await tara('GET /api/callControl-scheduling')).map(({ title }) => title);
  const [before, calls, agenda] = [await shared(), await countCalls(), await titles()];
  expect(JSON.stringify(before)).toContain('Erik Expert');

  await change('expert', { inactiveSince: new Date().toISOString() });
  expect([await shared(), await titles()]).toEqual([before, agenda]);

  await admin('DELETE /api/users/:id', { id: 'expert' });
  await client.next('chat:updated');
  expect(await countCalls()).toBe(calls);

  const after = await shared();
  expect(after).toHaveLength(before.length);
  expect(JSON.stringify(after)).not.toContain('"expert"');
  const heir = (await admin('GET /api/users')).find(({ name }) => JSON.stringify(after).includes(name))!;
  const token = await signIn(platform, heir.email.split('@')[0]!);
  const path = `/api/instructions/${String(after[0]![0])}`;
  expect(await request(platform, path, { token, method: 'DELETE' })).toMatchObject({ status: 200 });

  const sharing = { metadata: { sharedWith: ['technician', 'lead'] } };
  expect(
    await request(platform, '/api/files/demo-gearbox', { token, method: 'PUT', body: sharing }),
  ).toMatchObject({ status: 200 });

  const group = (await lea('GET /api/chats')).find(({ _id }) => _id === 'demo-chat')!;
  const owner = group.owner?._id === 'lead' ? lea : tara;
  expect(await owner('PUT /api/chats', { body: { ...group, name: 'Hall 2' } })).toMatchObject({
    name: 'Hall 2',
  });

  expect(await titles()).toEqual(agenda);
  expect((await mails()).join()).not.toContain('Subject: Cancelled');
});

test("the next expert of a team goes on with its last one's instructions, drafts too", async () => {
  await admin('POST /api/teams/', { body: { name: 'Hall 7', features: [], user: [] } });
  const team = (await admin('GET /api/teams')).find(({ name }) => name === 'Hall 7')!;
  const password = 'Long-enough-7!';
  async function hire(name: string) {
    const person = newUser({ name, email: `${name}@example.com`, team, generatePassword: false, password });
    await admin('POST /api/users/', { body: person });
    return restOf(platform, await signIn(platform, name, password));
  }
  const first = await hire('first');
  const erik = restOf(platform, await signIn(platform, 'expert'));
  const draft = await erik('GET /api/instructions/:id', { id: 'belt-tension' });
  const instruction = { ...draft, finalized: false };
  await first('POST /api/instructions/', { body: { instruction } });
  const { _id: id } = await first('GET /api/users/me');
  await admin('DELETE /api/users/:id', { id });

  const next = await hire('next');
  expect(await next('GET /api/instructions/')).toMatchObject([
    { title: instruction.title, creator: { name: 'next' } },
  ]);
});

test('what earlier versions left with whoever was gone has a master, too', async ({ onTestFinished }) => {
  const older = await startPlatform({}, [
    ...PLUGINS,
    { demo: { leaving: ({ users }) => users.remove('expert') } },
  ]);
  onTestFinished(older.close);
  const rest = restOf(older, await signIn(older, 'technician'));
  expect((await rest('GET /api/chats')).find(({ type }) => type === 'group')?.owner?._id).toBe('technician');
  const coming = (await rest('GET /api/callControl-scheduling')).filter(
    ({ targetEndDate = '' }) => Date.parse(targetEndDate) > Date.now(),
  );
  expect(coming.map(({ owner }) => owner?._id)).toEqual(['lead', 'lead', 'lead']);
  const model = await rest('GET /api/cadModels/convertingstatus/:id', { id: 'demo-gearbox' });
  expect(model).toMatchObject({ owner: expect.not.stringMatching('expert') });
});
