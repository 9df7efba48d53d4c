import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';

import { connectClient, request, restOf, signIn, startPlatform, type TestPlatform } from '../../testing.ts';

vi.setConfig({ testTimeout: 20_000 });

let platform: TestPlatform;

beforeAll(async () => {
  platform = await startPlatform();
});
beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
});
afterAll(() => platform.close());

const me = (token: string) => restOf(platform, token)('GET /api/users/me');
const save = (token: string, body: object) =>
  request(platform, '/api/users/me', { method: 'PUT', token, body });

async function latestMail() {
  const folder = join(platform.folder, 'mails');
  const [latest] = (await readdir(folder)).toSorted().toReversed();
  return readFile(join(folder, latest!), 'utf8');
}

test('whoever is signed in may ask whether a team has a feature', async () => {
  const token = await signIn(platform, 'expert');
  const status = async (path: string, as = token) =>
    (await request(platform, `/api/features/enabled/${path}`, { token: as })).status;
  expect(await status('help_system/field-service')).toBe(200);
  expect([await status('unheard_of/field-service'), await status('help_system/nobody')]).toEqual([404, 404]);
  expect(await status('help_system/field-service', '')).toBe(401);
});

test('a forgotten password is replaced by way of two mails', async () => {
  const before = await signIn(platform, 'lead');
  const ask = (email: string) => request(platform, '/auth/local/reset', { body: { email } });
  const known = await ask('lead@example.com');
  const unknown = await ask('nobody@example.com');
  expect([known.status, known.data]).toEqual([unknown.status, unknown.data]);

  const [, path = ''] = /(\/reset\/\S+)/.exec(await latestMail()) ?? [];
  expect((await request(platform, `/auth/local${path}`)).status).toBe(200);
  expect((await request(platform, `/auth/local${path}`)).status).toBe(403);

  const password = (await latestMail()).trim().split('\n').at(-2)!;
  expect(await signIn(platform, 'lead')).toBeUndefined();
  expect(await signIn(platform, 'lead', password)).toBeTypeOf('string');
  expect((await request(platform, '/api/users/me', { token: before })).status).toBe(401);
});

test('nobody can fill the mailbox of somebody else', async () => {
  const mails = async () => (await readdir(join(platform.folder, 'mails'))).length;
  const before = await mails();
  const ask = async (email: string) => {
    const wishes = Array.from({ length: 4 }, () =>
      request(platform, '/auth/local/reset', { body: { email } }),
    );
    return (await Promise.all(wishes)).map(({ status }) => status);
  };
  const answers = await ask('expert@example.com');
  expect((await mails()) - before).toBe(3);
  // The fourth request sends no mail, and says so. No answer tells whether there is an account.
  expect(answers).toEqual([200, 200, 200, 429]);
  expect(await ask('nobody.there@example.com')).toEqual(answers);
});

test('a QR code signs another device in, once', async () => {
  const token = await signIn(platform, 'expert');
  const qrl = await restOf(platform, token)('GET /api/users/me/qrcode');
  expect(qrl).toMatch(/^[\w=-]+\.[\w=-]+$/);
  const scanned = await restOf(platform)('POST /auth/local/qrcodelogin', { body: { qrl } });
  expect(await me(scanned.token)).toMatchObject({ email: 'expert@example.com' });
  expect((await request(platform, '/auth/local/qrcodelogin', { body: { qrl } })).status).toBe(403);

  const { data: picture } = await request(platform, '/api/qrcode', { body: { data: qrl } });
  expect(picture).toMatch(/^data:image\//);
});

test.each([
  [{ name: ' ', language: 'en' }, 422, { errors: [{ path: 'name', message: 'NAMEREQUIRED' }] }],
  [{ name: 'Tara', language: '' }, 422, { errors: [{ path: 'language', message: 'LANGUAGEREQUIRED' }] }],
  [
    { name: 'Tara', language: 'en', oldPassword: 'wrong', newPassword: 'Abcdef1!' },
    403,
    { message: 'WrongPassword' },
  ],
])('refuses to save %j', async (record, status, refusal) => {
  const token = await signIn(platform, 'technician');
  const answer = await save(token, record);
  expect([answer.status, answer.data]).toEqual([status, refusal]);
  expect(await me(token)).toMatchObject({ name: 'Tara Technician' });
});

test('only name, language and password can be saved; a new password signs the other devices off', async () => {
  const token = await signIn(platform, 'technician');
  const other = await signIn(platform, 'technician');
  const record = { name: 'Tara T.', language: 'de', role: 'admin', email: 'admin@example.com' };
  expect((await save(token, record)).status).toBe(200);
  expect(await me(other)).toMatchObject({
    name: 'Tara T.',
    language: 'de',
    role: 'technician',
    email: 'technician@example.com',
  });
  const { data: qrl } = await request(platform, '/api/users/me/qrcode', { token: other });
  await save(token, { ...record, oldPassword: 'demo', newPassword: 'Abcdef1!' });
  expect([(await me(token)).name, await me(other)]).toEqual(['Tara T.', { message: 'Unauthorized' }]);
  expect((await request(platform, '/auth/local/qrcodelogin', { body: { qrl } })).status).toBe(403);
  expect(await signIn(platform, 'technician', 'Abcdef1!')).toBeTypeOf('string');
});

test('a device can be signed off from another, which learns of it at once', async () => {
  const token = await signIn(platform, 'admin');
  const device = await connectClient(platform, { token: await signIn(platform, 'admin') });
  const { _id, logins = [] } = await me(token);
  expect(logins.map((login) => login.token === token)).toEqual([false, true]);

  const path = `/api/users/${_id}/logins/`;
  const remove = (body: unknown) => request(platform, path, { method: 'DELETE', token, body });
  expect((await remove({})).status).toBe(400);
  const stranger = { method: 'DELETE', token: await signIn(platform, 'expert'), body: logins[0] };
  expect((await request(platform, path, stranger)).status).toBe(403);
  await remove({ token: logins[0]!.token });
  await device.next('connection:reset');
  expect((await me(token)).logins).toHaveLength(1);

  await request(platform, path, { method: 'DELETE', token });
  expect(await me(token)).toEqual({ message: 'Unauthorized' });
});
