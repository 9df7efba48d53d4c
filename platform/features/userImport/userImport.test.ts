import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';

import type { UserImportResult } from '../../../src/protocol/userImport.ts';
import { newUser, restOf, signIn, startPlatform, type TestPlatform } from '../../testing.ts';

vi.setConfig({ testTimeout: 20_000 });

let platform: TestPlatform;
let token: string;
beforeAll(async () => {
  platform = await startPlatform();
  token = await signIn(platform, 'lead');
});
beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
});
afterAll(() => platform.close());

async function send(
  content: string | Uint8Array<ArrayBuffer>,
  fields: Record<string, string> = {},
  as = token,
) {
  const body = new FormData();
  body.append('file', new File([content], 'users.csv', { type: 'text/csv' }));
  for (const [name, value] of Object.entries(fields)) body.append(name, value);
  const headers = { Authorization: `Bearer ${as}` };
  const answer = await fetch(`${platform.address}/api/users/import`, { method: 'POST', headers, body });
  return { status: answer.status, text: await answer.text() };
}

async function readMails() {
  const folder = join(platform.folder, 'mails');
  return Promise.all((await readdir(folder)).map((name) => readFile(join(folder, name), 'utf8')));
}

test('good rows become accounts, bad ones tell why, and a new user signs in with the password of the mail', async () => {
  const example = await readFile('platform/features/userImport/example.csv', 'utf8');
  // The way to try a file. Nobody hears of it, and nobody could sign in.
  const { text } = await send(example);
  const created = (name: string, email: string, teamName: string) => ({
    status: 'fulfilled',
    value: { user: { name, email: `${email}@example.com`, teamName } },
  });
  const refused = (name: string, email: string, teamName: string, message: string) => ({
    status: 'rejected',
    reason: { user: { name, email, teamName }, error: { errors: { email: { message } } } },
  });
  expect(JSON.parse(text)).toEqual({
    users: [
      created('Paula Pump', 'paula.pump', 'Service center'),
      created('Gear, Gustav', 'gustav.gear', 'Assembly'),
      created('Vera Valve', 'vera.valve', 'Assembly'),
      refused('Nobody', 'no-address', 'Assembly', 'EMAILINVALID'),
      refused('Erik Expert', 'expert@example.com', 'Service center', 'EMAILINUSE'),
    ],
    teams: [{ team: { name: 'Service center' } }, { team: { name: 'Assembly' } }],
  });

  await send(example, { registrationMail: 'true', includeQRCode: 'true' });
  const mails = await readMails();
  expect(mails).toHaveLength(3);
  const mail = mails.find((one) => one.startsWith('To: gustav.gear@example.com'))!;
  expect(mail).toContain('data:image/');
  const password = /^\s*(\S+-aA1!)\s*$/m.exec(mail)![1]!;
  const gustav = await signIn(platform, 'gustav.gear', password);
  const teams = await restOf(platform, gustav)('GET /api/users/me/teams');
  expect(teams.map(({ name, user }) => [name, user.length])).toEqual([['Assembly', 2]]);
});

test('nobody who has an account is overwritten, also when they come twice in a file, or never signed in', async () => {
  const fates = async (content: string, registrationMail = 'true') => {
    const { text } = await send(`name,email,role,team\n${content}`, { registrationMail });
    return (JSON.parse(text) as UserImportResult).users!.map(({ status, reason }) =>
      status === 'fulfilled' ? 'added' : reason?.error?.errors?.email?.message,
    );
  };
  const userOf = async (email: string) =>
    (await restOf(platform, token)('GET /api/users')).find((user) => user.email === email)!;

  const twice = 'Tom,tom@example.com,expert,Assembly\nTim,TOM@example.com,expert,Paint\n';
  expect(await fates(twice, 'false')).toEqual(['added', 'EMAILINUSE']);
  const corrected = newUser({ name: 'Thomas', email: 'tom@example.com', role: 'technician', language: 'de' });
  await restOf(platform, token)('PUT /api/users/:id', {
    id: (await userOf('tom@example.com'))._id,
    body: { user: { ...corrected, generatePassword: false } },
  });
  const known = await userOf('tom@example.com');
  expect(known).toMatchObject({ name: 'Thomas', role: 'technician', language: 'de' });
  // This time to tell people.
  expect(await fates(twice)).toEqual(['added', 'EMAILINUSE']);
  expect(await fates(twice)).toEqual(['EMAILINUSE', 'EMAILINUSE']);
  expect(await userOf('tom@example.com')).toEqual(known);
  const teamsOf = async (name: string) => {
    const mail = (await readMails()).find((one) => one.startsWith(`To: ${name}@example.com`))!;
    const [, drawn = ''] = /^\s*(\S+-aA1!)\s*$/m.exec(mail) ?? [];
    const person = restOf(platform, await signIn(platform, name, drawn));
    return (await person('GET /api/users/me/teams')).map((team) => team.name);
  };
  expect(await teamsOf('tom')).toEqual(['Assembly', 'Field service']);

  // The file itself was corrected.
  await fates('Bo,bob@example.com,technician,Assembly', 'false');
  await fates('Bo,bob@example.com,admin,', 'false');
  expect(await fates('Bob,bob@example.com,expert,Paint')).toEqual(['added']);
  expect(await userOf('bob@example.com')).toMatchObject({ name: 'Bob', role: 'expert' });
  expect(await teamsOf('bob')).toEqual(['Paint']);

  // The team was deleted, because its name was wrong.
  await fates('Lou,lou@example.com,expert,Pant', 'false');
  const { _id: wrong } = (await restOf(platform, token)('GET /api/teams')).find(
    ({ name }) => name === 'Pant',
  )!;
  await restOf(platform, token)('DELETE /api/teams/:id', { id: wrong! });
  await fates('Lou,lou@example.com,expert,Paint');
  expect(await teamsOf('lou')).toEqual(['Paint']);

  await fates('Ann,ann@example.com,expert,Assembly', 'false');
  const { _id: id } = await userOf('ann@example.com');
  const typed = newUser({
    name: 'Ann',
    email: 'ann@example.com',
    generatePassword: false,
    password: 'Abcdef1!',
  });
  await restOf(platform, token)('PUT /api/users/:id', { id, body: { user: typed } });
  expect(await fates('Anna,ann@example.com,expert,Assembly')).toEqual(['EMAILINUSE']);
  expect(await signIn(platform, 'ann', 'Abcdef1!')).toBeTypeOf('string');

  await fates('Cleo,cleo@example.com,expert,Assembly', 'false');
  await restOf(platform, token)('GET /api/users/:id/qrcode', {
    id: (await userOf('cleo@example.com'))._id,
  });
  expect(await fates('Clea,cleo@example.com,expert,Assembly')).toEqual(['EMAILINUSE']);
});

test('whoever stands in two imports at a time gets one mail', async () => {
  const rows = Array.from({ length: 50 }, (_, place) => `Kim,kim${place}@example.com,expert,Assembly`);
  const content = `name,email,role,team\n${rows.join('\n')}`;
  const administrators = [token, await signIn(platform, 'admin')];
  await Promise.all(administrators.map((one) => send(content, { registrationMail: 'true' }, one)));
  const mails = (await readMails()).filter((mail) => mail.startsWith('To: kim'));
  expect(mails).toHaveLength(rows.length);
});

test('a team that is written in two ways is named once', async () => {
  const { text } = await send(
    'name,email,role,team\nUli,uli@example.com,expert,Tools\nUwe,uwe@example.com,expert,tools',
  );
  expect((JSON.parse(text) as UserImportResult).teams).toEqual([{ team: { name: 'Tools' } }]);
});

test('an administrator who comes with a file is told a password, too', async () => {
  await send('name,email,role\nIda,ida@example.com,admin', { registrationMail: 'true' });
  const mails = await readMails();
  const mail = mails.find((one) => one.startsWith('To: ida@example.com'));
  const [, password = ''] = /^\s*(\S+-aA1!)\s*$/m.exec(mail ?? '') ?? [];
  expect(await signIn(platform, 'ida', password)).toBeTypeOf('string');
});

test.each([
  ['nothing', '', 'FILE_EMPTY'],
  ['its head line alone', 'name,email\n', 'FILE_EMPTY'],
  ['no head line', 'Tom,tom@example.com\n', 'HEAD_LINE_MISSING'],
  ['a picture', new Uint8Array([137, 80, 78, 71, 0, 0, 1, 10, 44]), 'FILE_NOT_TEXT'],
  ['too many', `name,email\n${'a,b\n'.repeat(5001)}`, 'TOO_MANY_USERS'],
])('a file with %s creates nobody', async (_, content, word) => {
  const people = async () => (await restOf(platform, token)('GET /api/users')).length;
  const before = await people();
  expect(await send(content)).toEqual({ status: 422, text: word });
  expect(await people()).toBe(before);
});

test('only administrators import', async () => {
  const expert = await signIn(platform, 'expert');
  expect((await send('name,email\na,a@example.com', {}, expert)).status).toBe(403);
});
