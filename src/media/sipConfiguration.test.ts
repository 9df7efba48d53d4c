/*
 * Checks how the server's data and a member's state become the configuration of one session. The
 * first two tables cover the helpers that pick an account and the codecs, and the last test covers
 * the assembled result. The shared `server` has joined accounts, so the video session there must
 * use the second one.
 */
import { expect, it } from 'vitest';

import type { FsInformation } from '../protocol/calls.ts';
import { buildSipConfiguration, chooseCodecs, splitSipCredentials } from './sipConfiguration.ts';

const server: FsInformation = {
  userName: 'a,b',
  password: 'x,y',
  fsHostName: 'media.example',
  sipPort: '',
  sipURL: 'ws://media.example/sip',
  iceTimeout: '45',
  turnServers: [{ URL: 'turn:t', USER: 'u', PASSWORD: 'p' }],
  stunServers: [{ URL: 'stun:s' }],
};

// The split needs a comma in both values. In the third row the password has none, so "a,b" stays
// whole as one name.
it.each([
  ['audio', 'a,b', 'x,y', 'a', 'x'],
  ['video', 'a,b', 'x,y', 'b', 'y'],
  ['video', 'a,b', 'x', 'a,b', 'x'],
  ['audio', 'a', 'x', 'a', 'x'],
] as const)('%s of the accounts "%s" and "%s"', (type, userName, password, ownName, ownPassword) => {
  expect(splitSipCredentials({ type, server: { ...server, userName, password } })).toMatchObject({
    userName: ownName,
    password: ownPassword,
  });
});

// The sender's H264 wins although the server excludes it, and the remaining video codecs are
// excluded instead. AV1 is not among the known codecs, so that row ends like the one where nobody
// sends.
it.each([
  ['the sender decides', ['H264'], ['H264'], { include: ['H264'], exclude: ['VP8', 'VP9'] }],
  ['nobody sends', [], ['H264'], { include: [], exclude: ['H264'] }],
  ['nobody says anything', [], undefined, undefined],
  ['unknown codecs leave the choice to the server', ['AV1'], ['H264'], { include: [], exclude: ['H264'] }],
])('codecs: %s', (_, codecs, excludedCodecs, choice) => {
  expect(chooseCodecs('video', { excludedCodecs }, codecs)).toEqual(choice);
});

it('sends nothing unless the state says so, and asks the relay servers first', () => {
  const stream = {} as MediaStream;
  const input = { type: 'video', room: 1002, elements: {}, stream, server } as const;
  const { mediaConfiguration, serverConfiguration } = buildSipConfiguration({ ...input, send: false });
  // The stream is given but `send` is false, so `media.stream` is false. The timeout "45" is in
  // seconds and becomes 45 * 1000 ms.
  expect(mediaConfiguration).toMatchObject({ room: '1002', media: { stream: false }, iceTimeout: 45_000 });
  expect(serverConfiguration).toMatchObject({
    wss: 'ws://media.example/sip',
    ua: {
      uri: 'sip:b@media.example',
      pcConfig: {
        iceServers: [{ urls: 'turn:t', username: 'u', credential: 'p' }, { urls: ['stun:s'] }],
      },
    },
  });
  // `toBe` asks for the very same stream object, not a copy.
  expect(buildSipConfiguration({ ...input, send: true }).mediaConfiguration.media.stream).toBe(stream);
});
