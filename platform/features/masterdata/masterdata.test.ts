import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import type { CustomField, FieldType, FieldValue } from '../../../src/protocol/customFields.ts';
import { request, restOf, signIn, startPlatform, type TestPlatform } from '../../testing.ts';

vi.setConfig({ testTimeout: 20_000 });

let platform: TestPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const namesFor = async (name: string) =>
  (await restOf(platform, await signIn(platform, name))('GET /api/machines/')).map(({ name }) => name);

test('people see the machines of their teams, with the fields that the type still has', async () => {
  const token = await signIn(platform, 'admin');
  const admin = restOf(platform, token);
  expect([await namesFor('expert'), (await namesFor('admin')).length]).toEqual([[], 3]);

  const field: Omit<CustomField, '_id'> = {
    type: 'number',
    required: true,
    name: { en: 'Power' },
    options: { minValue: 1, maxValue: '' },
    for: ['machines'],
  };
  const { _id: power } = (await admin('POST /api/newCustomFields', { body: field })) as CustomField;
  const type = { name: 'Robot', description: 'Welds', fields: [power, 'site'] };
  const { _id: robot } = (await admin('POST /api/machineTypes', { body: type })) as { _id: string };
  const machine = {
    name: 'Robot 1',
    description: 'In hall 1',
    type: robot,
    teams: ['service-center'],
    fields: [{ field: power, value: 7 }],
  };
  await admin('POST /api/machines', { body: machine });
  expect(await namesFor('expert')).toEqual(['Robot 1']);

  const expert = restOf(platform, await signIn(platform, 'expert'));
  const read = async () => (await expert('GET /api/machines/'))[0];
  expect(await read()).toMatchObject({
    type: { name: 'Robot' },
    teams: [{ name: 'Service center' }],
    fields: [{ field: { name: { en: 'Power' } }, value: 7 }, { value: null }],
  });
  await admin('DELETE /api/newCustomFields/:id', { id: power });
  expect((await read())?.fields).toMatchObject([{ field: { _id: 'site' } }]);
  await admin('DELETE /api/machineTypes/:id', { id: robot });
  expect(await read()).toMatchObject({ name: 'Robot 1', type: null });
});

test('a machine whose only team was deleted is there for all', async () => {
  const admin = restOf(platform, await signIn(platform, 'admin'));
  const { _id: team } = (await admin('POST /api/teams/', { body: { name: 'Press shop' } })) as {
    _id: string;
  };
  const [type] = await admin('GET /api/machineTypes');
  const machine = { name: 'Press 1', description: 'In hall 3', type: type!._id, fields: [] };
  await admin('POST /api/machines', { body: { ...machine, teams: [team] } });
  expect(await namesFor('expert')).not.toContain('Press 1');
  await admin('DELETE /api/teams/:id', { id: team });
  expect(await namesFor('expert')).toContain('Press 1');
});

test('a field that gets another type keeps what machines hold in it, or keeps its type', async () => {
  const token = await signIn(platform, 'admin');
  const admin = restOf(platform, token);
  const options = { minValue: null, maxValue: null };
  const fieldOf = (type: FieldType) => ({
    type,
    required: false,
    name: { en: 'Pressure' },
    options: type === 'reference' ? { ...options, reference: 'teams' as const } : options,
    for: ['machines' as const],
  });
  const { _id: id } = (await admin('POST /api/newCustomFields', { body: fieldOf('number') })) as CustomField;
  const kind = { name: 'Boiler', description: 'Boils', fields: [id] };
  const { _id: type } = (await admin('POST /api/machineTypes', { body: kind })) as { _id: string };
  const machine = { name: 'Boiler 1', description: 'In hall 2', type, teams: [] };
  const save = (value: FieldValue) =>
    admin('POST /api/machines', { body: { ...machine, fields: [{ field: id, value }] } });
  const values = async () =>
    (await admin('GET /api/machines/')).flatMap(({ name, fields }) =>
      name === 'Boiler 1' ? fields.map(({ value }) => value) : [],
    );
  const change = async (to: FieldType) => {
    const body = { _id: id, ...fieldOf(to) };
    const answer = await request(platform, `/api/newCustomFields/${id}`, { token, method: 'PUT', body });
    return answer.status === 200 ? values() : answer.data;
  };
  const refused = { errors: { type: { path: 'type', message: 'TYPE_IN_USE' } } };

  await save(250);
  await save(null);
  expect(await change('date')).toEqual(refused);
  expect(await change('text')).toEqual(['250', null]);
  expect(await change('number')).toEqual([250, null]);
  expect(await change('text')).toEqual(['250', null]);
  await save('250 to 280');
  // A form that was open before sends the old kind of value.
  await save(300);
  expect(await change('number')).toEqual(refused);
  expect(await change('textarea')).toEqual(['250', null, '250 to 280', '300']);
  expect(await change('reference')).toEqual(refused);
  const { _id: other } = (await admin('POST /api/newCustomFields', {
    body: fieldOf('number'),
  })) as CustomField;
  await admin('PUT /api/machineTypes/:id', { id: type, body: { ...kind, fields: [other] } });
  expect(await change('date')).toEqual([null, null, null, null]);
});

test('a deleted skill is gone from everybody who had it', async () => {
  const admin = restOf(platform, await signIn(platform, 'admin'));
  const skillsOf = async () =>
    (await restOf(platform, await signIn(platform, 'expert'))('GET /api/users/me')).customValues;
  expect(await skillsOf()).toHaveLength(2);
  await admin('DELETE /api/customField/:id', { id: 'machines' });
  expect(await skillsOf()).toEqual([{ id: 'certificates', value: ['Lockout and tagout'] }]);
});

test.each([
  ['GET', '/api/newCustomFields'],
  ['GET', '/api/newCustomFields/type/machines'],
  ['GET', '/api/machineTypes'],
  ['DELETE', '/api/machines/press-4'],
  ['DELETE', '/api/customField/languages'],
  ['GET', '/api/usage/'],
  ['GET', '/api/users/list?userList=lead'],
  ['GET', '/api/callControl/users?userList=lead@example.com'],
])('an expert gets nothing from %s %s', async (method, path) => {
  const token = await signIn(platform, 'expert');
  expect((await request(platform, path, { token, method })).status).toBe(403);
});
