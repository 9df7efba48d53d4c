import { get, type IncomingMessage } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { gunzipSync } from 'node:zlib';

import { afterAll, beforeAll, expect, test } from 'vitest';

import { signIn, startPlatform, type TestPlatform } from '../testing.ts';

let platform: TestPlatform;
beforeAll(async () => {
  platform = await startPlatform();
}, 30_000);
afterAll(() => platform.close());

test.each([
  ['/api/instructions/', 'deflate, GZIP;q=0.5', 'gzip'],
  ['/api/instructions/', 'br, gzip;q=0', undefined],
  ['/api/instructions/', '', undefined],
  ['/api/users/me', 'gzip', undefined],
])('what %s answers, with "%s" accepted, travels as %s', async (path, accepted, encoding) => {
  const token = await signIn(platform, 'expert');
  const headers = { Authorization: `Bearer ${token}`, 'Accept-Encoding': accepted };
  // fetch would ask for encodings of its own.
  const answer = await new Promise<IncomingMessage>((resolve) => {
    get(platform.address + path, { headers }, resolve);
  });
  expect(answer.headers['content-encoding']).toBe(encoding);
  const body = await buffer(answer);
  expect(JSON.parse(String(encoding ? gunzipSync(body) : body))).toBeTruthy();
});
