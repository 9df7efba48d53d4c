// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';

import { openRefusedFiles, readRefused } from './refusedFiles.ts';

test.each([
  ['https://ours.example/api/files/get/1', 'secret', 'Bearer secret'],
  ['https://ours.example/api/files/get/1', null, undefined],
  ['https://ours.example.evil.example/api/files/get/1', 'secret', undefined],
  ['https://evil.example/https://ours.example/', 'secret', undefined],
])('%s is asked for with the sign-in %s as %s', async (address, token, expected) => {
  const fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response('picture'));
  onTestFinished(() => fetched.mockRestore());
  openRefusedFiles(() => ({ server: 'https://ours.example', token }));
  const content = await readRefused(address).catch(() => undefined);
  expect(await content?.text()).toBe(expected && 'picture');
  const sent = fetched.mock.calls.map(([, request]) => new Headers(request?.headers).get('Authorization'));
  expect(sent).toEqual(expected ? [expected] : []);
});
