import { readFileSync } from 'node:fs';

import { expect, onTestFinished, test, vi } from 'vitest';

const source = readFileSync(new URL('serviceWorker.js', import.meta.url), 'utf8');

/** How the worker answers when a frame opens a page. */
function openFrame(fetchPage: () => Promise<Response>) {
  const listeners: Record<string, (event: object) => void> = {};
  const surroundings = {
    build: 'now',
    files: ['/widgets/index.html'],
    self: { addEventListener: (name: string, listener: () => void) => void (listeners[name] = listener) },
    location: { origin: 'https://help.example' },
    caches: { match: async () => new Response('kept') },
    fetch: fetchPage,
  };
  // oxlint-disable-next-line typescript/no-implied-eval -- a worker is no module
  new Function(...Object.keys(surroundings), source)(...Object.values(surroundings));
  return new Promise<string>((resolve, reject) => {
    const request = { url: 'https://help.example/widgets/join', mode: 'navigate' };
    const respondWith = (answer: Promise<Response>) =>
      answer.then((page) => page.text()).then(resolve, reject);
    listeners.fetch!({ request, respondWith });
  });
}

test.each([
  ["the server's page", async () => new Response('new'), 'new'],
  ['the kept page while the server is away', () => Promise.reject(new TypeError('Failed to fetch')), 'kept'],
  ['the kept page while a proxy has lost the server', async () => new Response('', { status: 502 }), 'kept'],
  ['the kept page on a line that is dead without a word', () => new Promise<never>(() => {}), 'kept'],
])('a frame opens with %s', async (_, fetchPage, page) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const shown = openFrame(fetchPage);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await shown).toBe(page);
});
