import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import type { RestKey } from '../src/protocol/contract.ts';
import { splitKey } from '../src/shared/requests/rest.ts';
import type { ApiFamily, Route } from './core/api.ts';
import type { Shape } from './core/shape.ts';
import { PLUGINS } from './plugins.ts';
import { request, restOf, signIn, startPlatform, type TestPlatform } from './testing.ts';

// Every route gets many requests, one after the other: on a busy machine that takes a while.
vi.setConfig({ testTimeout: 240_000 });

/** Every route of every feature, with the shape that it asked of its body. */
const routes = new Map<RestKey, Shape | undefined>();

const watched =
  (family: ApiFamily): ApiFamily =>
  (route, platform) =>
    family(
      ((key: RestKey, ...rest: [{ body?: Shape }]) => {
        routes.set(key, rest[0].body);
        Reflect.apply(route, undefined, [key, ...rest]);
      }) as Route,
      platform,
    );

/** A value that cannot even be made a text. */
const ODD = { toString: 1, valueOf: 1 };

/** Values that each have one thing of the wrong type. */
function spoiled(shape: Shape = {}): unknown[] {
  if (typeof shape === 'string') return [ODD, [ODD], shape === 'text' ? 7 : 'seven'];
  if (Array.isArray(shape)) return [ODD, [null], ...spoiled(shape[0]).map((entry) => [entry])];
  const fields = Object.entries(shape).flatMap(([field, form]) =>
    spoiled(form).map((value) => ({ [field]: value })),
  );
  return [7, [], ...fields];
}

let platform: TestPlatform;
beforeAll(async () => {
  platform = await startPlatform(
    {},
    PLUGINS.map((plugin) => ({ ...plugin, api: plugin.api?.map(watched) })),
  );
});
afterAll(() => platform.close());

/** An expert who administrates too: no route turns her away before it reads the body. */
let token = '';

async function statusOf(key: RestKey, body: unknown, part = 'lead', headers = {}) {
  const { method, path } = splitKey(key);
  const filled = path.replace(':type/:name', 'oidc/company').replace(/:\w+/g, part);
  const ask = () =>
    request(platform, filled, { token, method, headers, body: method === 'GET' ? undefined : body });
  const { status } = await ask();
  if (status !== 401) return status;
  token = await signIn(platform, 'lead');
  return (await ask()).status;
}

test('no route fails on what no client would send', async () => {
  const brokenForm = { 'Content-Type': 'multipart/form-data; boundary=x' };
  for (const key of routes.keys()) {
    const statuses = [
      await statusOf(key, {}),
      await statusOf(key, { email: '\0\ud800', _id: '\0', ids: ['\ud800'] }),
      await statusOf(key, 'null', '%00%ff'),
      await statusOf(key, '--x\r\nbroken', '__proto__', brokenForm),
    ];
    expect.soft(Math.max(...statuses), key).toBeLessThan(500);
  }
});

test('every route refuses a field of the wrong type with 400', async () => {
  for (const key of routes.keys()) await statusOf(key, {});
  expect(routes.get('POST /auth/local')).toBeDefined();
  const calls = await restOf(platform, token)('GET /api/callControl-scheduling');
  const own = calls.find(({ owner }) => owner?._id === 'lead')?.callID;
  for (const [key, shape] of routes) {
    const bodies = shape ? [...spoiled(shape), `{"a":${'['.repeat(9000)}${']'.repeat(9000)}}`] : [];
    const part = key === 'POST /api/callControl-scheduling/:callID' ? own : undefined;
    for (const body of bodies) {
      expect.soft(await statusOf(key, body, part), `${key} ${JSON.stringify(body).slice(0, 80)}`).toBe(400);
    }
  }
});
