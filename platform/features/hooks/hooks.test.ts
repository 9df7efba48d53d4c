import { once } from 'node:events';
import { createServer, type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';

import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';

import type { ScheduledCall, ScheduledCallRequest } from '../../../src/protocol/sessions.ts';
import type { HookParameter, HookRecord } from '../../../src/protocol/webhooks.ts';
import { HOUR } from '../../core/time.ts';
import {
  connectClient,
  newUser,
  request,
  restOf,
  signIn,
  startPlatform,
  startSession,
  type TestPlatform,
} from '../../testing.ts';

vi.setConfig({ testTimeout: 20_000 });

interface Heard {
  method?: string;
  url?: string;
  headers: IncomingHttpHeaders;
  body: string;
}

let platform: TestPlatform;
let token: string;
/** Somebody else's server on this machine: it notes what it hears, and may answer with an error or a way elsewhere. */
const heard: Heard[] = [];
let answer = 200;
const listener = createServer(async (message, response) => {
  const { method, url, headers } = message;
  heard.push({ method, url, headers, body: await text(message) });
  response.writeHead(answer, { Location: '/elsewhere' }).end();
});
const listenerAddress = () => `http://127.0.0.1:${(listener.address() as AddressInfo).port}`;

beforeAll(async () => {
  listener.listen(0, '127.0.0.1');
  await once(listener, 'listening');
  platform = await startPlatform();
  token = await signIn(platform, 'lead');
});
afterEach(async () => {
  heard.length = 0;
  answer = 200;
  const rest = restOf(platform, token);
  for (const hook of await rest('GET /api/hooks/')) {
    await rest('DELETE /api/hooks/:id', { id: String(hook._id), body: hook });
  }
});
afterAll(async () => {
  await platform.close();
  listener.close();
});

const parameter = (changes: Partial<HookParameter>): HookParameter => ({
  ...{ isDynamic: true, source: 'call', key: '', value: '', dataType: 'String', example: 'example' },
  ...changes,
});

const addHook = (changes: Partial<HookRecord>) =>
  restOf(platform, token)('POST /api/hooks/', {
    body: {
      _id: 0,
      hookComponent: 'call',
      hookType: 'started',
      description: 'Tells the listener',
      active: true,
      url: `${listenerAddress()}/calls`,
      method: 'POST',
      parameters: { header: [], path: [], body: [] },
      ...changes,
    },
  });

test('a call tells an outside server when it starts and when it ends, with its true values', async () => {
  const header = [
    parameter({ key: 'ownerName', value: 'Call of\r\nX-Admin: yes $(key)', headerKey: 'X-About' }),
    parameter({ isDynamic: false, value: 'application/vnd.api+json', headerKey: 'Content-Type' }),
  ];
  const body = [
    parameter({ key: 'owner', value: 'From $(owner)' }),
    parameter({ isDynamic: false, source: '', key: 'system', value: 'hotline' }),
  ];
  await addHook({ parameters: { header, path: [], body } });
  const path = [
    parameter({ key: 'owner' }),
    parameter({ isDynamic: false, source: '', key: 'a&b', value: '"&#' }),
  ];
  await addHook({ hookType: 'ended', method: 'GET', parameters: { header: [], path, body } });
  await addHook({ active: false });

  const { customer, expert, callID } = await startSession(platform);
  await vi.waitFor(() => expect(heard).toHaveLength(1));
  const [started] = heard.splice(0);
  expect(started).toMatchObject({ method: 'POST', url: '/calls' });
  expect(started!.headers).toMatchObject({
    'x-about': 'Call of X-Admin: yes Erik Expert',
    'content-type': 'application/vnd.api+json',
  });
  expect(started!.headers).not.toHaveProperty('x-admin');
  expect(JSON.parse(started!.body)).toEqual({
    call: { owner: 'From expert@example.com' },
    static: { system: 'hotline' },
    callID,
  });

  for (const member of [customer, expert]) member.act(callID, 'hang_up');
  await vi.waitFor(() => expect(heard).toHaveLength(1));
  expect(heard[0]).toMatchObject({ method: 'GET', body: '' });
  expect(decodeURIComponent(heard[0]!.url!)).toBe(
    `/calls?call={"owner":"expert@example.com"},static={"a&b":"\\"&#"},callID="${callID}"`,
  );
});

test('a call tells who looks after it in place of a deactivated organizer', async () => {
  const expert = restOf(platform, await signIn(platform, 'expert'));
  const startDate = Date.now();
  const times = { startDate, targetEndDate: startDate + HOUR, unlockDate: new Date(startDate).toISOString() };
  const planned = await expert('POST /api/callControl-scheduling', {
    body: { title: 'Pump', invitations: [{ user: 'lead' }], ...times } as ScheduledCallRequest,
  });
  const { callID, defaultInvitationID } = planned as ScheduledCall;
  const user = newUser({ email: 'expert@example.com', generatePassword: false, registrationMail: false });
  const setActive = (inactiveSince: string | null) =>
    restOf(platform, token)('PUT /api/users/:id', {
      id: 'expert',
      body: { user: { ...user, inactiveSince } },
    });
  await setActive(new Date().toISOString());
  onTestFinished(async () => void (await setActive(null)));
  await addHook({ parameters: { header: [], path: [], body: [parameter({ key: 'owner' })] } });
  const lead = await connectClient(platform, { token });
  await lead.join(callID, defaultInvitationID);
  await vi.waitFor(() => expect(heard).toHaveLength(1));
  expect(JSON.parse(heard[0]!.body)).toMatchObject({ call: { owner: 'lead@example.com' } });
});

test.each([
  ['an error', 500, () => `${listenerAddress()}/`],
  ['a way elsewhere', 302, () => `${listenerAddress()}/`],
  ['nothing at all', 200, () => 'http://127.0.0.1:1/'],
])('a server that answers with %s is logged, and the call goes on', async (_, status, url) => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  answer = status;
  await addHook({ url: url() });
  await startSession(platform);
  await vi.waitFor(() => expect(log).toHaveBeenCalledWith(expect.stringContaining(url()), expect.anything()));
  expect(heard.filter((one) => one.url === '/elsewhere')).toEqual([]);
  log.mockRestore();
});

test('only administrators see webhooks, and none leads out of the web', async () => {
  const expert = await signIn(platform, 'expert');
  expect((await request(platform, '/api/hooks', { token: expert })).status).toBe(403);
  const refused = await addHook({ url: 'file:///etc/passwd' });
  expect([refused, await restOf(platform, token)('GET /api/hooks/')]).toEqual([
    { message: 'InvalidBody' },
    [],
  ]);
});
