import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import type { CustomField } from '../../../src/protocol/customFields.ts';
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
