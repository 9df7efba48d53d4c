import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { createHttp } from './http.ts';

const answer = vi.fn<typeof fetch>();
const onUnauthorized = vi.fn();
const data: any = {};
const http = createHttp({ storage: { data }, onUnauthorized });

beforeEach(() => {
  vi.stubGlobal('fetch', answer);
  Object.assign(data, { credentials: { hostname: 'https://server.example' }, token: 'abc' });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

it('asks the configured server with the token, and reads JSON and plain words', async () => {
  answer.mockResolvedValueOnce(new Response('{"ok":true}')).mockResolvedValueOnce(new Response('fine'));
  expect(await http.call('POST /auth/local/reset', { body: { email: 'a' } })).toEqual({ ok: true });
  const [url, options] = answer.mock.calls[0]!;
  expect(url).toBe('https://server.example/auth/local/reset');
  expect(options?.body).toBe('{"email":"a"}');
  expect(new Headers(options?.headers).get('Authorization')).toBe('Bearer abc');
  expect(await http.call('GET /api/helpsystem')).toBe('fine');
});

it.each([
  ['abc', 401, 1],
  ['', 401, 0],
  ['abc', 500, 0],
])('with the token "%s", status %i asks %i times whether the sign-in holds', async (token, status, times) => {
  data.token = token;
  answer.mockResolvedValueOnce(new Response('no', { status }));
  await expect(http.call('GET /api/helpsystem')).rejects.toMatchObject({ status, data: 'no' });
  expect(onUnauthorized).toHaveBeenCalledTimes(times);
});

it('ends the wait for a silent server, and at once when nobody waits any more', async () => {
  answer.mockImplementation(
    (_, options) =>
      new Promise((_, reject) => {
        options?.signal?.addEventListener('abort', () => reject(options.signal?.reason));
      }),
  );
  await expect(http.call('GET /api/helpsystem', { timeout: 1 })).rejects.toMatchObject({ status: 0 });

  const life = new AbortController();
  const asked = http.call('GET /api/helpsystem', { signal: life.signal });
  life.abort();
  await expect(asked).rejects.toMatchObject({ name: 'AbortError' });
});
