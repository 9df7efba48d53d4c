import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';

import type { AnswerOf } from '../../../src/protocol/contract.ts';
import {
  connectClient,
  newUser as person,
  request,
  restOf,
  signIn,
  startPlatform,
  type TestPlatform,
} from '../../testing.ts';

vi.setConfig({ testTimeout: 20_000 });

let platform: TestPlatform;
let token: string;

beforeAll(async () => {
  platform = await startPlatform();
  token = await signIn(platform, 'admin');
});
beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
});
afterAll(() => platform.close());

const send = (method: string, path: string, body?: unknown, as = token) =>
  request(platform, `/api/${path}`, { method, body, token: as });
const rest = () => restOf(platform, token);

const teamOf = (id: string) => rest()('GET /api/teams/:id', { id });
const userOf = async (email: string) =>
  (await rest()('GET /api/users')).find((user) => user.email === `${email}@example.com`);

async function mailTo(reader: string) {
  const folder = join(platform.folder, 'mails');
  const names = (await readdir(folder)).toSorted();
  const mails = await Promise.all(names.map((name) => readFile(join(folder, name), 'utf8')));
  return mails.findLast((mail) => mail.startsWith(`To: ${reader}\n`)) ?? '';
}

test('only administrators reach teams and users, and no list tells a secret', async () => {
  const strangers = { '': 401, [await signIn(platform, 'expert')]: 403 };
  for (const [stranger, status] of Object.entries(strangers)) {
    for (const [method, path, body] of [
      ['GET', 'teams'],
      ['GET', 'teams/field-service'],
      ['POST', 'teams/', { name: 'Mine' }],
      ['PUT', 'teams/field-service', { name: 'Mine' }],
      ['DELETE', 'teams/field-service'],
      ['GET', 'features/optional/field-service'],
      ['GET', 'users'],
      ['POST', 'users/', person()],
      ['PUT', 'users/expert', { user: person({ role: 'admin' }) }],
      ['DELETE', 'users/technician'],
      ['DELETE', 'users/', { users: [{ _id: 'technician' }] }],
      ['DELETE', 'users/logins'],
      ['DELETE', 'users/technician/logins'],
      ['GET', 'users/admin/qrcode'],
    ] as const) {
      expect([path, (await send(method, path, body, stranger)).status]).toEqual([path, status]);
    }
  }
  const list = JSON.stringify(await rest()('GET /api/users'));
  expect(list).toContain('technician@example.com');
  expect(list).not.toMatch(/"(password|encryptionKey|pushInfo|pushToken)"/);
});

test('a new user signs in with the password or the code of the mail, and is out at once when deactivated', async () => {
  expect((await send('POST', 'users/', person())).status).toBe(200);
  const mail = await mailTo('nina@example.com');
  const password = /\n(\S+)\n<\/p>/.exec(mail)![1]!;
  const nina = await connectClient(platform, { token: await signIn(platform, 'nina', password) });
  expect(mail).toContain('src="data:image/svg');
  const user = (await userOf('nina'))!;
  expect((await teamOf('field-service')).user).toContain(user._id);
  expect(Date.parse(user.lastLogin!)).toBeGreaterThan(Date.now() - 10_000);

  const qrl = await rest()('GET /api/users/:id/qrcode', { id: user._id });
  const scanned = await restOf(platform)('POST /auth/local/qrcodelogin', { body: { qrl } });
  expect(scanned.token).toBeTypeOf('string');

  const inactive = { inactiveSince: new Date().toISOString(), inactiveReason: 'MANUALLY' };
  const body = { user: person({ ...inactive, generatePassword: false }) };
  expect((await send('PUT', `users/${user._id}`, body)).status).toBe(200);
  await nina.next('connection:reset');
  expect(await userOf('nina')).toMatchObject({ ...inactive, logins: [] });
  expect(await signIn(platform, 'nina', password)).toBeUndefined();
});

test.each([
  [{ name: ' ' }, { name: 'NAMEREQUIRED' }],
  [{ email: 'nobody' }, { email: 'EMAILINVALID' }],
  [{ email: 'Expert@example.com' }, { email: 'EMAILINUSE' }],
  [{ role: 'boss' }, { role: 'ROLEREQUIRED' }],
  [{ language: 'xx' }, { language: 'LANGUAGEREQUIRED' }],
  [{ team: undefined }, { team: 'TEAMREQUIRED' }],
  [{ generatePassword: false, password: 'short' }, { password: 'PASSWORDINVALID' }],
  [{ generatePassword: false }, { password: 'PASSWORDINVALID' }],
])('refuses a new user with %j', async (changes, messages) => {
  const { status, data } = await send('POST', 'users/', person({ email: 'other@example.com', ...changes }));
  const errors = Object.entries(messages).map(([path, message]) => [path, { path, message }]);
  expect([status, data]).toEqual([422, { errors: Object.fromEntries(errors) }]);
});

test('nobody ends their own account, and an administrator always remains', async () => {
  const lead = await signIn(platform, 'lead');
  const ada = (await userOf('admin'))!;
  const expert = person({ email: ada.email, generatePassword: false });
  const since = { inactiveSince: new Date().toISOString() };
  for (const [as, method, path, body] of [
    [token, 'DELETE', 'users/admin'],
    [lead, 'DELETE', 'users/lead'],
    [lead, 'DELETE', 'users/admin'],
    [lead, 'DELETE', 'users/', { users: [{ _id: 'technician' }, ada] }],
    [lead, 'PUT', 'users/admin', { user: expert }],
    [lead, 'PUT', 'users/admin', { user: { ...expert, role: 'admin', ...since } }],
  ] as const) {
    expect([path, (await send(method, path, body, as)).status]).toEqual([path, 409]);
  }
  expect(await userOf('technician')).toBeDefined();
});

test('a team gives its members what is switched on, and takes nothing that was not named', async () => {
  const expert = await connectClient(platform, { token: await signIn(platform, 'expert') });
  const team = await teamOf('service-center');
  const change = { name: team.name, features: [{ id: 'CHAT', isEnabled: false }] };
  await rest()('PUT /api/teams/:id', { id: team._id, body: change });
  const { features } = (await expert.next('features:updated'))!;
  expect([features?.CHAT, features?.SCHEDULING]).toEqual([undefined, { isEnabled: true }]);
  expect((await teamOf(team._id)).user).toEqual(team.user);
  const optional: AnswerOf<'GET /api/features/optional/:team'> = await rest()(
    'GET /api/features/optional/:team',
    { team: team._id },
  );
  expect([optional.CHAT, optional.SKILLS]).toEqual([{ isEnabled: false }, { isEnabled: true }]);
});

test('who loses their main team goes on with another of theirs', async () => {
  const { status, data } = await send('POST', 'teams/', { name: 'Night shift', user: ['expert'] });
  expect([status, data]).toEqual([200, expect.objectContaining({ user: ['expert'], apiUsers: [] })]);
  expect((await send('POST', 'teams/', { name: 'night shift ' })).data).toEqual({
    errors: { name: { path: 'name', message: 'TEAM_NAME_IN_USE' } },
  });
  const center = await teamOf('service-center');
  const team = { ...center, user: center.user.filter((id) => id !== 'expert') };
  await rest()('PUT /api/teams/:id', { id: center._id, body: { team } });
  expect((await userOf('expert'))?.team).toBe('field-service');
  await rest()('DELETE /api/teams/:id', { id: 'field-service' });
  expect((await userOf('expert'))?.team).toBe((data as { _id: string })._id);
  expect((await userOf('technician'))?.team).toBeUndefined();
});

test('a team keeps who came, and gets nobody back who left, while another administrator had it open', async () => {
  const { _id: id } = (await send('POST', 'teams/', { name: 'Pool', user: ['colleague-0', 'colleague-1'] }))
    .data as { _id: string };
  const open = await teamOf(id);
  await rest()('PUT /api/teams/:id', { id, body: { user: ['colleague-0', 'colleague-2'] } });
  const team = { ...open, user: ['colleague-1', 'colleague-3'] };
  await rest()('PUT /api/teams/:id', { id, body: { team } });
  expect((await teamOf(id)).user).toEqual(['colleague-2', 'colleague-3']);
});

test('of two administrators who add the same person one is refused; nobody ends in a team that is deleted meanwhile', async () => {
  const [stays, goes] = await Promise.all(
    ['Stays', 'Goes'].map(async (name) => (await send('POST', 'teams/', { name })).data as { _id: string }),
  );
  const add = (name: string, team: unknown) =>
    send('POST', 'users/', {
      ...person({ email: `${name}@example.com`, generatePassword: false, password: 'Abcdef1!' }),
      team,
    });
  const answers = await Promise.all([
    add('twin', stays),
    add('twin', stays),
    add('late', goes),
    send('DELETE', `teams/${goes!._id}`),
  ]);
  expect(answers.map(({ status }) => status).toSorted()).toEqual([200, 200, 409, 422]);
});

test('who was left without a team works with the next that they are put into, also in the editor alone', async () => {
  const chat = { id: 'CHAT', isEnabled: true };
  const { data } = await send('POST', 'teams/', {
    name: 'Day shift',
    user: ['technician'],
    features: [chat],
  });
  const { _id: day } = data as { _id: string };
  const technician = await signIn(platform, 'technician');
  const works = async () => (await send('GET', 'chats', undefined, technician)).status;
  expect([(await userOf('technician'))?.team, await works()]).toEqual([day, 200]);

  await rest()('PUT /api/teams/:id', { id: day, body: { user: [] } });
  expect(await works()).toBe(403);
  const late = (await send('POST', 'teams/', { name: 'Late shift', user: ['technician'] })).data;
  expect([(await userOf('technician'))?.team, await works()]).toEqual([(late as { _id: string })._id, 200]);
});

test('an administrator without a team has the administration', async () => {
  const enabled = await rest()('GET /api/features/enabled/');
  expect(Object.keys(enabled).toSorted()).toEqual([
    'LDAP',
    'MACHINES',
    'SKILLS',
    'SSO',
    'USAGE_ANALYSIS',
    'WEBHOOKS',
  ]);
});
