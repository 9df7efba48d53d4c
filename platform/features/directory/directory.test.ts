import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import type { UserForm } from '../../../src/protocol/administration.ts';
import { newUser, restOf, signIn, startPlatform, type TestPlatform } from '../../testing.ts';

vi.setConfig({ testTimeout: 20_000 });

let platform: TestPlatform;
let admin: string;
beforeAll(async () => {
  platform = await startPlatform();
  admin = await signIn(platform, 'admin');
});
afterAll(() => platform.close());

const run = () => restOf(platform, admin)('GET /api/ldap/start');
const file = () => join(platform.folder, 'directory.json');

test('whoever has changed teams before the first run leaves the former one, too', async () => {
  const api = restOf(platform, admin);
  const known = await readFile(file(), 'utf8');
  await writeFile(file(), known.replace('Service center', 'Field service'));
  await run();
  const teams = (await api('GET /api/teams')).filter(({ user }) => user.includes('company'));
  expect(teams.map(({ name }) => name)).toEqual(['Field service']);
  await writeFile(file(), known);
});

test('a run brings the people and teams of the directory, and names an address that comes twice', async () => {
  expect(await run()).toMatchObject({
    requestedUser: 4,
    requestedTeamNames: 2,
    duplicateMails: ['emil@example.com'],
    federatedInactiveUser: [],
    lastDBChangesLog: expect.stringMatching(
      /Team added: Assembly\n.*User added: Dora Directory[^]*Address is taken: emil@example.com \(e.entry2\)/,
    ),
  });
  expect(await signIn(platform, 'dora')).toBeTypeOf('string');
});

test('a team has what its members work with, and keeps them under a new name, too', async () => {
  const api = restOf(platform, admin);
  const team = (await api('GET /api/teams')).find(({ name }) => name === 'Assembly')!;
  expect(team.features).toContainEqual({ id: 'CHAT', isEnabled: true });
  const before = { ...team, name: 'Assembly Kassel' };
  await api('PUT /api/teams/:id', { id: team._id, body: before });
  const all = await api('GET /api/teams');
  await run();
  expect(await api('GET /api/teams')).toEqual(all);
  expect(all).toContainEqual(before);
  expect(before.user).toHaveLength(2);
});

test('who leaves the directory is signed out at once, and comes back with it', async () => {
  const known = await readFile(file(), 'utf8');
  const dora = await signIn(platform, 'dora');
  const { users } = JSON.parse(known);
  const others = users.filter(({ id }: { id: string }) => id !== 'd.directory');
  await writeFile(file(), JSON.stringify({ users: [...others, { id: 'x' }, 7] }));
  expect(await run()).toMatchObject({ federatedInactiveUser: ['Dora Directory (dora@example.com)'] });
  expect(await restOf(platform, dora)('GET /api/users/me')).toEqual({ message: 'Unauthorized' });

  // An administrator who edits an inactive account sends the moment and a reason anew.
  const api = restOf(platform, admin);
  const { _id: id, ...person } = (await api('GET /api/users')).find(({ name }) => name.startsWith('Dora'))!;
  const again = { inactiveSince: new Date().toISOString(), inactiveReason: 'MANUALLY' };
  const team = { _id: person.team!, name: '', user: [] };
  const user = newUser({ ...person, ...again, team, generatePassword: false } as Partial<UserForm>);
  await api('PUT /api/users/:id', { id, body: { user } });

  await writeFile(file(), known);
  expect(await run()).toMatchObject({ federatedInactiveUser: [] });
  expect(await signIn(platform, 'dora')).toBeTypeOf('string');
});

test('who changes teams in the directory leaves the former one, also when it was here first; a team chosen here stays', async () => {
  const api = restOf(platform, admin);
  const teamsOf = async (id: string) => {
    const teams = (await api('GET /api/teams')).filter(({ user }) => user.includes(id));
    const main = (await api('GET /api/users')).find(({ _id }) => _id === id)?.team;
    return [teams.map(({ name }) => name), teams.find(({ _id }) => _id === main)?.name];
  };
  await api('POST /api/teams/', { body: { name: 'Choir', user: ['company'] } });
  const known = await readFile(file(), 'utf8');
  const { users } = JSON.parse(known);
  const move = (user: { id: string }) =>
    user.id === 'c.company' ? { ...user, teams: ['Field service'] } : user;
  await writeFile(file(), JSON.stringify({ users: users.map(move) }));
  await run();
  expect(await teamsOf('company')).toEqual([['Field service', 'Choir'], 'Field service']);
  await writeFile(file(), known);
  await run();
  expect(await teamsOf('company')).toEqual([['Service center', 'Choir'], 'Service center']);
});

test('whoever the directory enters anew keeps their account; its first team is the main one', async () => {
  const known = await readFile(file(), 'utf8');
  const { users } = JSON.parse(known);
  const others = users.filter(({ id }: { id: string }) => id !== 'd.directory');
  const enter = async (...people: object[]) => {
    const dora = { name: 'Dora Directory', email: 'dora@example.com', role: 'technician' };
    await writeFile(
      file(),
      JSON.stringify({ users: [...others, ...people.map((one) => ({ ...dora, ...one }))] }),
    );
    await run();
  };
  const dora = restOf(platform, await signIn(platform, 'dora'));
  const mainTeam = async () => {
    const { _id, team } = await dora('GET /api/users/me');
    return [_id, (await dora('GET /api/users/me/teams')).find((one) => one._id === team)?.name];
  };
  const [id] = await mainTeam();
  await enter({ id: 'd.2', teams: ['Assembly', 'Paint'] });
  expect(await mainTeam()).toEqual([id, 'Assembly Kassel']);
  await enter({ id: 'd.2', teams: ['Paint', 'Assembly'] });
  expect(await mainTeam()).toEqual([id, 'Paint']);
  await enter();
  await enter({ id: 'd.3', teams: ['Paint'] });
  expect(await signIn(platform, 'dora')).toBeTypeOf('string');
  // An address can pass to somebody else, but nobody's account does.
  await enter({ id: 'd.4', teams: ['Paint'], name: 'Dorian Other' });
  expect(await signIn(platform, 'dora')).toBeUndefined();
  await writeFile(file(), known);
  await run();
});

test.each(['{', '{"users": 1}'])('a directory that reads %s changes nobody and says so', async (content) => {
  const known = await readFile(file(), 'utf8');
  await writeFile(file(), content);
  expect(await run()).toEqual({ error: expect.stringContaining('holds no list') });
  expect(await signIn(platform, 'dora')).toBeTypeOf('string');
  await writeFile(file(), known);
});

test('whoever was made an administrator here stays one, and the last one is not locked out', async () => {
  const cora = { name: 'Cora Company', email: 'company@example.com', role: 'admin' };
  const user = newUser({ ...cora, generatePassword: false, registrationMail: false });
  await restOf(platform, admin)('PUT /api/users/:id', { id: 'company', body: { user } });
  await run();
  const rest = restOf(platform, await signIn(platform, 'company'));
  expect(await rest('GET /api/users/me')).toMatchObject(cora);

  await rest('DELETE /api/users/:id', { id: 'admin' });
  await writeFile(file(), '{ "users": [] }');
  expect(await rest('GET /api/ldap/start')).toMatchObject({
    lastDBChangesLog: expect.stringContaining(`Last administrator stays, not found: ${cora.name}`),
  });
  expect(await rest('GET /api/users/me')).toMatchObject(cora);
});
