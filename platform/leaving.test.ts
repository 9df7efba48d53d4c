import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { UserForm } from '../src/protocol/administration.ts';
import { connectClient, request, restOf, signIn, startPlatform, type TestPlatform } from './testing.ts';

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

/** As an administrator's form sends it. */
async function change(id: string, changes: Partial<UserForm>) {
  const known = (await admin('GET /api/users')).find(({ _id }) => _id === id)!;
  const { name, email, role, language = 'en', team = '', hasAdminPrivileges = false } = known;
  const user: UserForm = {
    ...{ name, email, role, language, hasAdminPrivileges, generatePassword: false },
    ...{ team: { _id: team, name: '', user: [] }, inactiveSince: null, inactiveReason: null, ...changes },
  };
  await admin('PUT /api/users/:id', { id, body: { user } });
}

const period = { startDate: '2020-01-01', endDate: new Date().toISOString(), teams: [['service-center']] };
const countCalls = async () => (await admin('GET /api/monitoring/calls/list', { query: period })).length;

test('what a deleted colleague has begun goes on with others, or is called off, and the past stays', async () => {
  const [lead, technician] = [await signIn(platform, 'lead'), await signIn(platform, 'technician')];
  const [lea, tara] = [restOf(platform, lead), restOf(platform, technician)];
  const client = await connectClient(platform, { token: technician });
  const shared = async () => (await tara('GET /api/instructions/')).map(({ _id, creator }) => [_id, creator]);
  const titles = async () => (await lea('GET /api/callControl-scheduling')).map(({ title }) => title);
  const [before, calls, agenda] = [await shared(), await countCalls(), await titles()];
  expect(JSON.stringify(before)).toContain('Erik Expert');

  await change('expert', { inactiveSince: Date.now() });
  expect([await shared(), await titles(), await mails()]).toEqual([before, agenda, []]);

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

  const group = (await lea('GET /api/chats')).find(({ _id }) => _id === 'demo-chat')!;
  const owner = group.owner?._id === 'lead' ? lea : tara;
  expect(await owner('PUT /api/chats', { body: { ...group, name: 'Hall 2' } })).toMatchObject({
    name: 'Hall 2',
  });

  const gone = 'Acceptance of press line 4';
  expect(await titles()).toEqual(agenda.filter((title) => title !== gone));
  await expect.poll(mails).toContainEqual(expect.stringMatching(/^To: kim.*\nSubject: Cancelled: Accept/));
});
