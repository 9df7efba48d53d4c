// @vitest-environment happy-dom
// @vitest-environment-options { "url": "https://service.example" }
import { expect, it } from 'vitest';

import { testShell } from '../../testing.tsx';
import { changeServer, wantedServer } from './changeServer.ts';

const SERVER = location.origin;

async function setUp() {
  const { shell } = await testShell();
  Object.assign(shell.storage.data, { token: 'sign-in', serviceToken: 'number', features: ['CHAT'] });
  return shell;
}

it.each([
  [SERVER, null],
  [`${SERVER}/`, null],
  ['', null],
  ['other.example', 'invalid'],
  ['localhost:8080', 'invalid'],
  ['javascript:alert(1)', 'invalid'],
  ['https://me:secret@other.example', 'invalid'],
  [' https://other.example// ', 'https://other.example'],
])('the entry %j means %s', async (entry, expected) => {
  expect(wantedServer(entry, (await setUp()).storage)).toBe(expected);
});

it('an empty entry brings the usual server back', async () => {
  const { storage } = await setUp();
  storage.data.credentials = { hostname: 'https://other.example' };
  expect(wantedServer('', storage)).toBe(SERVER);
});

it('another server gets nothing that opens doors at the former one', async () => {
  const { auth, storage } = await setUp();
  changeServer(`${SERVER}/second`, { auth, storage });
  expect(storage.data).toMatchObject({ token: 'sign-in', serviceToken: 'number' });
  changeServer(`${SERVER}.com`, { auth, storage });
  expect(storage.data).toMatchObject({
    token: '',
    serviceToken: '',
    features: null,
    credentials: { hostname: `${SERVER}.com` },
  });
});
