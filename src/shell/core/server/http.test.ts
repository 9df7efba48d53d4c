import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';

import { createHttp } from './http.ts';

const answer = vi.fn<typeof fetch>();
const onUnauthorized = vi.fn();
const data: any = {};
let life = new AbortController();
const http = createHttp({ storage: { data }, signIn: () => life.signal, onUnauthorized });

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

it('takes a page for an answer only where the server may have one', async () => {
  answer.mockImplementation(async () => new Response('<html>'));
  await expect(http.call('GET /auth/local/reset/:token', { token: 'a' })).rejects.toMatchObject({
    status: 0,
  });
  expect(await http.call('GET /auth/local/reset/:token', { token: 'a', mayBePage: true })).toBe('<html>');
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

it('a file may take as long as it moves, and is lost when the line falls silent', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  let line!: ReadableStreamDefaultController<Uint8Array>;
  answer.mockImplementation(async (_, options) => {
    options?.signal?.addEventListener('abort', () => line.error(new Error('Aborted.')));
    const body = new ReadableStream<Uint8Array>({ start: (controller) => void (line = controller) });
    return new Response(body, { headers: { 'Content-Type': 'video/mp4' } });
  });
  const ask = () => http.call('GET /api/files/get/:id', { id: 'f', isFile: true });

  const slow = ask();
  for (let piece = 0; piece < 3; piece++) {
    await vi.advanceTimersByTimeAsync(50_000);
    line.enqueue(new Uint8Array(2));
  }
  line.close();
  expect(await slow).toMatchObject({ size: 6, type: 'video/mp4' });

  const silent = ask().catch((error: unknown) => error);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await silent).toMatchObject({ status: 0, message: 'The server did not answer in time.' });
});

it.each([
  ['fails after the sign-out', '', () => Promise.reject(new Error('No line.')), 'refused'],
  ['is answered after the sign-out', '', async () => new Response('done'), 'done'],
  ['is answered to the next person', 'next', async () => new Response('done'), 'refused'],
])('what %s leads to nothing under another sign-in', async (_, token, arrive, outcome) => {
  answer.mockImplementationOnce(() => {
    life.abort('refused');
    life = new AbortController();
    data.token = token;
    return arrive();
  });
  const asked = http.call('GET /api/helpsystem').catch((reason: unknown) => reason);
  expect(await asked).toBe(outcome);
});
