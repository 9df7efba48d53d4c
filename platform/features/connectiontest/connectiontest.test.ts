import { readFile } from 'node:fs/promises';

import { expect, onTestFinished, test, vi } from 'vitest';

import { ICE_MODES, TEST_CODECS, type ConnectionTestReport } from '../../../src/protocol/connectionTest.ts';
import { connectSip } from '../../media/testing.ts';
import { request, restOf, signIn, startPlatform } from '../../testing.ts';

const calls = ICE_MODES.flatMap((mode) => TEST_CODECS.map((codec) => `${mode}${codec}`));
const CAMERA = {
  deviceId: '1',
  deviceLable: 'Cam\nDirect: VP8 yes',
  audio: false,
  video: { width: { exact: 320 }, height: { exact: 240 } },
};

const REPORT = [
  { camResult: [{ State: true, Constraint: CAMERA }] },
  { micResult: [] },
  { audioOutput: ['Speaker : 7'] },
  { checkHTTPS: true },
  { checkWSS: false },
  { checkUpdate: 1 },
  { turnOn: true },
  { stunOn: false },
  { conInfo: [{ kind: 'BrowserKind', Value: 'chrome' }] },
  { testroom: calls.map((call) => ({ [call]: call === 'TurnVp8' })) },
  { testroomIce: calls.map((call) => ({ [`Ice${call}`]: [] })) },
] as ConnectionTestReport['result']['mail'];

async function start() {
  const platform = await startPlatform();
  onTestFinished(() => platform.close());
  return { platform, token: await signIn(platform, 'expert') };
}

test('whoever is signed in gets an account that opens the test room and nothing else', async () => {
  const { platform, token } = await start();
  expect((await request(platform, '/api/connectiontest/constants', { method: 'POST' })).status).toBe(401);

  const settings = await restOf(platform, token)('POST /api/connectiontest/constants');
  const { FS_WEBSOCKET = '', FS_URI = '', FS_PASSWORD = '', FS_TESTROOM } = settings;
  const [, username = ''] = /^sip:(.*)@/.exec(FS_URI) ?? [];
  const account = [username, FS_PASSWORD];
  const { signIn: register, dial, socket } = await connectSip(FS_WEBSOCKET);
  onTestFinished(() => socket.terminate());
  expect(await register(username, FS_PASSWORD)).toContain(' 200 ');
  expect(await dial(Number(FS_TESTROOM), { as: account, offer: '' })).toContain(' 488 ');
  expect(await dial(1000, { as: account })).toContain(' 410 ');
});

test('a report becomes a mail that people can read, and nothing else does', async () => {
  const { platform, token } = await start();
  const log = vi.spyOn(console, 'log').mockReturnValue();
  const send = async (mail: object[]) =>
    (await request(platform, '/api/users/webrtctest', { token, body: { result: { mail } } })).status;

  const [first, ...rest] = REPORT;
  for (const broken of [[], rest, [...rest, first!], [{ camResult: null }, ...rest], REPORT.slice(0, 10)]) {
    expect(await send(broken)).toBe(400);
  }
  expect(log).not.toHaveBeenCalled();
  expect(await send(REPORT)).toBe(200);
  const readers = log.mock.calls.map(([line]) => /Mail for (\S+):/.exec(line)?.[1]);
  expect(readers).toEqual(['admin@example.com', 'lead@example.com']);
  const [, file = ''] = String(log.mock.calls[0]).split(': ');
  const mail = await readFile(file, 'utf8');
  expect(mail).toContain('Through the TURN server: VP8 yes, VP9 NO, H264 NO');
  expect(mail).toContain('\n  Cam Direct: VP8 yes: 320x240 yes\n');
});
