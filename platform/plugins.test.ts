/*
 * Starts platforms with tiny plugins made up for each test and checks how their parts are joined:
 * clashing names, the order of demo steps, limits on bodies and lists in the query. The helper
 * start closes its platform when the test ends, passed or failed, so nothing is left for the next
 * one.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { expect, onTestFinished, test, vi } from 'vitest';

import { search } from '../src/shared/requests/rest.ts';
import { Instead } from './core/api.ts';
import type { Plugin } from './core/plugin.ts';
import { createPlatform } from './server.ts';
import { request, startPlatform } from './testing.ts';

vi.setConfig({ testTimeout: 20_000 });

async function start(...plugins: Plugin[]) {
  const platform = await startPlatform({}, plugins);
  onTestFinished(() => platform.close());
  return platform;
}

/**
 * This one and the next claim the same event in different ways, so the clash has to be noticed
 * across open and known.
 */
const anybody: Plugin = { live: [(live) => live.open('connection:ping', () => {})] };
const known: Plugin = { live: [(live) => live.known('connection:ping', () => {})] };
const demo: Plugin = { demo: { machines() {} } };

test.each([
  ['connection:ping', [anybody, known]],
  ['machines', [demo, demo]],
])('two features that both claim "%s" stop the start', async (name, plugins) => {
  const folder = await mkdtemp(join(tmpdir(), 'platform-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  // The quoted name shows that the clash stopped the start and not some other error.
  await expect(createPlatform({ data: folder, pages: folder }, plugins)).rejects.toThrow(`"${name}"`);
});

test('demo steps run in the order of the plugins, and once a data folder', async () => {
  const done: string[] = [];
  const step = (name: string): Plugin => ({ demo: { [name]: () => done.push(name) } });
  const plugins = [step('teams'), step('machines')];
  const platform = await startPlatform({}, plugins);
  onTestFinished(() => platform.close());
  // The platform holds this same array, so the restart sees the new step. It stands first but ends
  // up last in done, because the other two have already run for this folder.
  plugins.unshift(step('later'));
  await platform.restart();
  expect(done).toEqual(['teams', 'machines', 'later']);
});

test.each([
  ['/auth/local/reset', 64],
  ['/api/logging/log', 1024],
  ['/api/problemreports', 1500],
])('%s takes a body of %i KB and no more', async (path, kilobytes) => {
  const platform = await start({
    api: [
      (route) => {
        route('POST /auth/local/reset', { body: {} }, () => {});
        route('POST /api/logging/log', { body: {} }, () => {});
        route('POST /api/problemreports', { body: {}, largestBody: 1500 * 1024 }, () => {});
      },
    ],
  });
  // Spaces after the braces keep the JSON valid, so size alone decides: for 64 KB, 65536 bytes
  // pass and 65537 give 413.
  const status = async (size: number) => (await request(platform, path, { body: '{}'.padEnd(size) })).status;
  expect([await status(kilobytes * 1024), await status(kilobytes * 1024 + 1)]).toEqual([200, 413]);
});

test.each([
  [search({ userId: [['a', 'b'], 'c'] }), [['a', 'b'], 'c']],
  ['?userId=a&userId=b', ['a', 'b']],
  ['?userId[]=["a"', { message: 'InvalidQuery' }],
])('a route reads the list in %s as %j', async (query, list) => {
  // Sends the list back just as the route read it, so the test can compare it.
  const platform = await start({
    api: [(route) => route('POST /api/v1/calls', (c, sent) => new Instead(c.json(sent.list('userId'))))],
  });
  expect((await request(platform, `/api/v1/calls${query}`, { body: {} })).data).toEqual(list);
});
