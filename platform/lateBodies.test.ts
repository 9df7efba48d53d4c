import { once } from 'node:events';
import { request as open } from 'node:http';
import { text } from 'node:stream/consumers';

import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import { newUser, request, signIn, startPlatform, type TestPlatform } from './testing.ts';

vi.setConfig({ testTimeout: 20_000 });

const PASSWORD = 'Another-1-password!';

let platform: TestPlatform;
let admin: string;

beforeAll(async () => {
  platform = await startPlatform();
  admin = await signIn(platform, 'admin');
});
afterAll(() => platform.close());

const administer = (method: string, path: string, body?: unknown) =>
  request(platform, `/api/users/${path}`, { method, body, token: admin });

async function addPerson(name: string) {
  const email = `${name}@example.com`;
  const password = 'Old-1-password!';
  const sent = { generatePassword: false, registrationMail: false };
  const person = newUser({ name, email, password, ...sent, hasAdminPrivileges: true });
  await administer('POST', '', person);
  const { data } = await administer('GET', '');
  const { _id } = (data as { _id: string; email: string }[]).find((user) => user.email === email)!;
  const change = (changes: object) => administer('PUT', _id, { user: { ...person, ...changes } });
  return { _id, name, change, token: await signIn(platform, name, password) };
}

type Person = Awaited<ReturnType<typeof addPerson>>;

/** Sends the head, and the body only when the platform has heard that and `meanwhile` is over. */
async function sendLate(
  { token }: Person,
  [method, path, body, type = 'application/json']: readonly [string, string, string, string?],
  meanwhile: () => Promise<unknown>,
) {
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': type, Expect: '100-continue' };
  const late = open(`${platform.address}${path}`, {
    method,
    headers: { ...headers, 'Content-Length': Buffer.byteLength(body) },
  });
  late.flushHeaders();
  await once(late, 'continue');
  await meanwhile();
  late.end(body);
  const [answer] = await once(late, 'response');
  await text(answer);
  return answer.statusCode;
}

const AVAILABILITY = ['PUT', '/api/users/me/availability', '{"presence":null}'] as const;
const PUSH = ['PUT', '/api/users/me/pushInfo', '{"pushToken":"a","pushType":"b"}'] as const;
const PROFILE = ['PUT', '/api/users/me', '{"name":"Late","language":"en"}'] as const;
const form = (name: string, filename: string, content: string) =>
  [
    `--x\r\nContent-Disposition: form-data; name="${name}"; filename="${filename}"\r\nContent-Type: image/png`,
    `${content}\r\n--x--\r\n`,
  ].join('\r\n\r\n');

test.each([
  ['availability', AVAILABILITY],
  ['push', PUSH],
  ['profile', PROFILE],
  ['upload', ['POST', '/api/files', form('file', 'a.png', 'x'), 'multipart/form-data; boundary=x']],
] as const)('a deletion holds against a request whose body comes later: %s', async (name, late) => {
  const person = await addPerson(name);
  expect(await sendLate(person, late, () => administer('DELETE', person._id))).toBe(401);
  expect(await signIn(platform, name, 'Old-1-password!')).toBeUndefined();
});

test("one's new password holds against an older request of one's own", async () => {
  const person = await addPerson('owner');
  const passwords = { oldPassword: 'Old-1-password!', newPassword: PASSWORD };
  const body = { name: 'Owner', language: 'en', ...passwords };
  const change = () => request(platform, '/api/users/me', { method: 'PUT', token: person.token, body });
  expect(await sendLate(person, AVAILABILITY, change)).toBe(200);
  expect(await signIn(platform, 'owner', 'Old-1-password!')).toBeUndefined();
  expect(await signIn(platform, 'owner', PASSWORD)).toBeTypeOf('string');
});

test('a sign-in that was judged by the former password comes too late', async () => {
  const person = await addPerson('guessed');
  const attempts = Array.from({ length: 5 }, () => signIn(platform, 'guessed', 'Old-1-password!'));
  await person.change({ password: null, generatePassword: true });
  const tokens = (await Promise.all(attempts)).filter(Boolean);
  const answers = await Promise.all(tokens.map((token) => request(platform, '/api/users/me', { token })));
  expect(answers.map(({ status }) => status)).toEqual(tokens.map(() => 401));
});

test.each([
  ['add', ['POST', '/api/users/', '{"email":"friend@example.com"}']],
  ['bring', ['POST', '/api/users/import', form('file', 'a.csv', 'x'), 'multipart/form-data; boundary=x']],
] as const)('who is no administrator any more when the body comes can %s nobody', async (name, late) => {
  const person = await addPerson(name);
  const demote = () => person.change({ hasAdminPrivileges: false, password: null });
  expect(await sendLate(person, late, demote)).toBe(403);
});
