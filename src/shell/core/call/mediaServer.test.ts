import { expect, test } from 'vitest';

import type { FsConfig, FsInformation } from '../../../protocol/calls.ts';
import { mediaServerSettings } from './mediaServer.ts';

const before: FsInformation = {
  userName: '',
  fsHostName: '',
  password: '',
  sipPort: '',
  sipURL: '',
  iceTimeout: 12,
  excludedCodecs: ['VP9'],
};

type Host = ReturnType<Parameters<typeof mediaServerSettings>[2]['platform']['getPlatform']>;

const settings = (record: Partial<FsConfig>, name: Host = 'web', iOSVersion = -1, server = 'https://h') =>
  mediaServerSettings(
    before,
    { username: 'a', password: 'p', hostname: 'h', ...record },
    { server, platform: { getPlatform: () => name, iOSVersion } },
  );

test.each([
  ['one account', 'https://h', { username: 'a', port: 7443 }, 'wss://h/sip'],
  ['two accounts', 'https://h', { username: 'a,b', port: 7443 }, 'wss://h:7443'],
  ['a local server', 'http://127.0.0.1:8080', { hostname: '127.0.0.1:8080' }, 'ws://127.0.0.1:8080/sip'],
])('the media address for %s', (_, server, record, expected) => {
  expect(settings(record, 'web', -1, server).sipURL).toBe(expected);
});

test.each([
  ['5', 5],
  ['abc', 45],
  [0, 12],
  [undefined, 12],
])('an ice time limit of %s becomes %s', (iceTimeout, expected) => {
  expect(settings({ iceTimeout }).iceTimeout).toBe(expected);
});

test.each<[FsConfig['excludedCodecs'], Host, number, string[] | undefined]>([
  [['H264'], 'web', -1, ['H264']],
  [[], 'web', -1, undefined],
  [undefined, 'web', -1, ['VP9']],
  [{ default: ['H264'], ios: [] }, 'web', -1, ['H264']],
  [{ default: ['H264'], ios: [] }, 'ios', 154, []],
  [{ default: ['H264'], ios: [] }, 'ios', 153, ['H264']],
])('excluded codecs %j on %s %i are %j', (excludedCodecs, name, version, expected) => {
  expect(settings({ excludedCodecs }, name, version).excludedCodecs).toEqual(expected);
});
