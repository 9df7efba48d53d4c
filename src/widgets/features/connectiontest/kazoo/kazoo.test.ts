/*
 * Runs the set-up and removal of telephony test conferences against a small HTTP server in the
 * same process, then compares what the server holds with what should be left. Tests that need the
 * server start their own and hand its settings and signal to the client under test. Fake browser
 * storage supplies the client name, which lets two clients share one server and stay
 * distinguishable. The server keeps its records, current token and sign-in count in closures, and
 * the returned functions read them at the moment of the call.
 */
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';

import { expect, onTestFinished, test, vi } from 'vitest';

import { createKCM } from './KCM.ts';
import { clientName, removeConference, setUpConference, telephonyPlatform } from './testConference.ts';

const ACCOUNT = 'a1';
/**
 * Has no KAZOO_HOST: `playPlatform` adds it once the port is known, and the last test relies on
 * its absence.
 */
const SETTINGS = {
  KAZOO_ENABLED: 'true',
  KAZOO_CREDENTIALS: 'secret',
  KAZOO_ACCOUNTNAME: 'test',
  KAZOO_ENCRYPTION: 'md5',
  KAZOO_SBC: 'sbc.example.com',
  KAZOO_PORT: 5065,
  PORT: 443,
  FS_TESTROOM: '1234',
};

interface Resource {
  id: string;
  name: string;
  numbers?: string[];
  flags?: string[];
  sip?: { username: string; password: string };
}

/**
 * A telephony platform: it knows callflows and devices by account, gives no number twice, and answers nobody without
 * its latest token. Nobody is ever in its conferences.
 */
async function playPlatform(before: Omit<Resource, 'id'>[] = []) {
  const resources = new Map<string, Map<string, Resource>>([
    ['callflows', new Map()],
    ['devices', new Map()],
  ]);
  const heard: string[] = [];
  // Until the first sign-in no request matches this, as a missing header is undefined and not an
  // empty text.
  let token = '';
  let signIns = 0;
  let latest = 0;
  // One counter serves both kinds, so no id comes twice. The id is spread last and wins over any
  // in the record.
  const add = (kind: string, record: Omit<Resource, 'id'>) => {
    const id = String(++latest).padStart(32, '0');
    resources.get(kind)!.set(id, { ...record, id });
    return resources.get(kind)!.get(id)!;
  };
  for (const record of before) add(record.numbers ? 'callflows' : 'devices', record);

  async function answer(request: IncomingMessage): Promise<[status: number, body: object]> {
    const { method, url = '', headers } = request;
    const body = await text(request);
    const { data } = body ? JSON.parse(body) : { data: undefined };
    // Must come before the token check, since whoever signs in has no valid token yet.
    if (method === 'PUT' && url === '/v2/user_auth') {
      const isKnown = data.credentials === 'secret' && data.account_name === 'test' && data.method === 'md5';
      if (!isKnown) return [401, { message: 'invalid credentials' }];
      token = `token ${++signIns}`;
      return [201, { auth_token: token, data: { account_id: ACCOUNT } }];
    }
    if (headers['x-auth-token'] !== token) return [401, { message: 'invalid_credentials' }];
    // `/v2/accounts/a1/callflows/7` gives the kind `callflows` and the id `7`; whatever follows
    // the id is the action. An address that doesn't match leaves the kind empty and ends in a 404.
    const [, kind = '', id, action] = /^\/v2\/accounts\/a1\/(\w+)(?:\/([^/]+))?(?:\/(.+))?$/.exec(url) ?? [];
    // A line reads `DELETE callflows`, or with an action also has the id and the body's own
    // `action` at its end, which is how the first test finds the kicks.
    heard.push(`${method} ${kind}${action ? ` ${id} ${action} ${data?.action ?? ''}` : ''}`.trim());
    // Conferences have no map in `resources`, so this has to answer before the lookup below turns
    // them away.
    if (kind === 'conferences' && action) {
      return method === 'GET' ? [200, { data: [] }] : [404, { message: 'not found' }];
    }
    const records = resources.get(kind);
    if (!records) return [404, { message: 'bad identifier' }];
    if (method === 'GET') return [200, { data: [...records.values()] }];
    // Compares first numbers only. Devices have none, so they are never taken.
    const isTaken = [...records.values()].some(({ numbers }) => numbers && numbers[0] === data?.numbers?.[0]);
    if (method === 'PUT') return isTaken ? [400, { message: 'taken' }] : [201, { data: add(kind, data) }];
    const deleted = records.get(id ?? '');
    if (method !== 'DELETE' || !deleted) return [404, { message: 'bad identifier' }];
    records.delete(deleted.id);
    return [200, { data: deleted }];
  }

  const server = createServer(async (request, response) => {
    const [status, body] = await answer(request);
    response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(body));
  });
  // Port 0 lets the system pick a free one, so servers running side by side don't collide.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void server.close());
  const life = new AbortController();
  onTestFinished(() => life.abort());
  return {
    heard,
    settings: { ...SETTINGS, KAZOO_HOST: `http://127.0.0.1:${(server.address() as AddressInfo).port}` },
    signal: life.signal,
    // Callflows come before devices, each in order of creation, so two lists can be compared
    // directly.
    names: () => [...resources.values()].flatMap((records) => [...records.values()].map(({ name }) => name)),
    devices: () => [...resources.get('devices')!.values()],
    numbers: () => [...resources.get('callflows')!.values()].flatMap(({ numbers }) => numbers),
    signIns: () => signIns,
    // No sign-in gives out this token, so the next request is refused until the client signs in
    // again.
    forgetToken: () => (token = 'another'),
  };
}

function aBrowser(name?: string) {
  const kept = new Map(name ? [['connectiontest-client', name]] : []);
  return {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => void kept.set(key, value),
  };
}

/**
 * The last four digits go into the dialled number: 1234 and 1111 make 12341111 for Eve, and Tom
 * gets 12342222.
 */
const [EVE, TOM] = ['0000001111', '0000002222'];

test('the calls get a conference and an account of their own, and nothing of others goes', async () => {
  const log = vi.spyOn(console, 'info').mockReturnValue();
  // None of these starts with `443_` and Eve's name: two lack a client, and the third belongs to
  // port 8443.
  const foreign = [
    { name: '443_Callflow_1', numbers: ['1'] },
    { name: '443_AudioDevice_1', flags: ['1'] },
    { name: `8443_${EVE}_Callflow_3`, numbers: ['3'] },
  ];
  // Left over from an earlier run of Eve's, these must be gone once `ready` resolves: of five
  // records three remain.
  const left = [
    { name: `443_${EVE}_Callflow_2`, numbers: ['2'] },
    { name: `443_${EVE}_VideoDevice_2`, flags: ['2'] },
  ];
  const platform = await playPlatform([...foreign, ...left]);
  const kcm = telephonyPlatform(platform.settings, platform.signal, aBrowser(EVE))!;
  await kcm.ready;
  const isForeign = (name: string) => foreign.some((one) => one.name === name);
  expect([platform.names().filter(isForeign).length, platform.names().length]).toEqual([3, 3]);

  const settings = await setUpConference(kcm, platform.settings);
  expect(platform.numbers()).toEqual(['1', '3', '612341111', '912341111']);
  // The first device is the foreign one, which has no `sip`, so it is skipped.
  const [, audio] = platform.devices();
  expect(settings).toMatchObject({
    FS_TESTROOM: '12341111',
    FS_URI: `sip:${audio!.sip!.username}@sbc.example.com`,
    FS_PASSWORD: audio!.sip!.password,
    FS_WEBSOCKET: 'wss://sbc.example.com:5065',
  });

  // Tom's begins and ends meanwhile.
  const before = platform.names();
  const other = telephonyPlatform(platform.settings, platform.signal, aBrowser(TOM))!;
  await setUpConference(other, platform.settings);
  // Two callflows and two devices more.
  expect(platform.names()).toHaveLength(before.length + 4);
  await removeConference(other, platform.settings);
  expect(platform.names()).toEqual(before);

  await removeConference(kcm, platform.settings);
  expect(platform.names().every(isForeign)).toBe(true);
  const kicked = platform.heard.filter((line) => line.endsWith('kick'));
  expect(kicked.every((line) => line.includes(`443_${EVE}_`) || line.includes(`443_${TOM}_`))).toBe(true);
  // Neither the credentials, nor a session token, nor the device's password may reach the log.
  expect(log.mock.calls.join()).not.toMatch(new RegExp(`secret|token \\d|${audio!.sip!.password}`));
});

test('a browser keeps its name, and another has its own', () => {
  const browser = aBrowser();
  const name = clientName(browser);
  // A 32-bit number has at most ten digits, and a shorter one is padded: 42 becomes 0000000042.
  expect(name).toMatch(/^\d{10}$/);
  expect([clientName(browser), clientName(aBrowser())]).toEqual([name, expect.not.stringMatching(name)]);
});

test('a test that begins while the one before still clears up gets its conference too', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  const platform = await playPlatform();
  const kcm = telephonyPlatform(platform.settings, platform.signal, aBrowser(EVE))!;
  // Neither call is awaited, so all three queue up on the same `kcm`. Were the last to overtake
  // the removal, the platform would refuse its numbers as taken.
  void setUpConference(kcm, platform.settings);
  void removeConference(kcm, platform.settings);
  await setUpConference(kcm, platform.settings);
  expect(platform.numbers()).toEqual(['612341111', '912341111']);
});

test('a token that is no longer taken is renewed once, and the request made again', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  const platform = await playPlatform();
  const kcm = createKCM(platform.settings, platform.signal, EVE);
  await kcm.ready;
  platform.forgetToken();
  await kcm.createDevices('1', 'socket', '61234');
  // One sign-in belongs to `ready`, the other is the renewal; both devices exist although the old
  // token was refused.
  expect([platform.signIns(), platform.devices().length]).toEqual([2, 2]);
});

test('a second pair of devices takes the place of the first, but not for a connection that is gone', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  const platform = await playPlatform();
  const kcm = createKCM(platform.settings, platform.signal, EVE);
  await kcm.ready;
  await kcm.createDevices('1', 'first', '61234');
  const { audio, video } = await kcm.createDevices('1', 'second', '61234');
  // The late farewell of the first connection must not mark the second's devices for deletion,
  // which the next line would carry out.
  kcm.removeExistingDevices('1', 'first');
  await kcm.deleteDevicesFromList();
  expect(platform.devices().map(({ sip }) => sip!.username)).toEqual([audio.user, video.user]);
});

test('the switch alone turns nothing on', () => {
  expect(telephonyPlatform(SETTINGS, new AbortController().signal, aBrowser())).toBeUndefined();
});
