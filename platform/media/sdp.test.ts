/*
 * Feeds browser-like offers to the parser and looks at the codecs it picks and at the descriptions
 * written from the result. The offers are put together from one session part and a video and an
 * audio section, which each test changes where it needs to.
 */
import { expect, test } from 'vitest';

import { formatAnswer, formatPlainOffer, parseOffer } from './sdp.ts';

/**
 * The credentials stand here and not in the media sections, so every offer that parses shows that
 * the session's values are found too.
 */
const session = [
  'v=0',
  'o=- 1 2 IN IP4 127.0.0.1',
  's=-',
  't=0 0',
  'a=fingerprint:sha-256 AA:BB',
  'a=ice-ufrag:theirs',
  'a=ice-pwd:secret',
];
/**
 * Two decoys are among the types: 97 only repeats lost packets of 96, and 102 is H264 in the wrong
 * packetization mode.
 */
const video = [
  'm=video 9 UDP/TLS/RTP/SAVPF 96 97 98 102 104',
  'a=mid:0',
  'a=candidate:1 1 udp 1 x.local 5000 typ host',
  'a=rtpmap:96 VP8/90000',
  'a=rtpmap:97 rtx/90000',
  'a=fmtp:97 apt=96',
  'a=rtpmap:98 VP9/90000',
  'a=fmtp:98 profile-id=0',
  'a=rtpmap:102 H264/90000',
  'a=fmtp:102 packetization-mode=0;profile-level-id=42e01f',
  'a=rtpmap:104 H264/90000',
  'a=fmtp:104 packetization-mode=1;profile-level-id=42e01f',
];
/**
 * Types 0 and 8 have no rtpmap line, since their numbers alone say what they are.
 */
const audio = ['m=audio 9 UDP/TLS/RTP/SAVPF 111 0 8', 'a=mid:1', 'a=rtpmap:111 opus/48000/2'];
const describe = (...lines: string[]) => [...session, ...lines, ''].join('\r\n');

const transport = {
  ufrag: 'ours',
  password: 'p',
  fingerprint: 'sha-256 CC',
  setup: 'active',
  candidates: ['a=candidate:1 1 UDP 1 10.0.0.1 4000 typ host'],
};
const answer = (sdp: string) =>
  formatAnswer(parseOffer(sdp)!, { transport, ssrc: 5, version: 1 }).split('\r\n');

// The answer speaks from the server's side, so one-way directions swap.
test.each([
  ['sendrecv', 'sendrecv'],
  ['sendonly', 'recvonly'],
  ['recvonly', 'sendonly'],
  ['inactive', 'inactive'],
])('answers %s with %s', (offered, answered) => {
  expect(answer(describe(...video, `a=${offered}`))).toContain(`a=${answered}`);
});

test('takes the codecs that can be passed on, as the m= line names them', () => {
  const names = (sdp: string) => parseOffer(sdp)?.codecs.map((codec) => codec.payloadType);
  expect(names(describe(...video))).toEqual([96, 98, 104]);
  // Type 96 is gone from the m= line but keeps its rtpmap line, and must not be chosen for that.
  expect(names(describe(...video).replace('SAVPF 96 97', 'SAVPF 97'))).toEqual([98, 104]);
  expect(names(describe(...audio))).toEqual([0, 8]);
  expect(answer(describe(...video))).toEqual(
    expect.arrayContaining([
      'm=video 9 UDP/TLS/RTP/SAVPF 96 98 104',
      'a=fmtp:104 packetization-mode=1;profile-level-id=42e01f',
    ]),
  );
});

// Only the least rate is rewritten, from 256 to 80; the highest stays as offered.
test('lets a sender go below the least bitrate that it offered', () => {
  const rates = (least: number) => `a=fmtp:96 x-google-min-bitrate=${least}; x-google-max-bitrate=1024`;
  expect(answer(describe(...video, rates(256)))).toContain(rates(80));
});

test('reads an offer swollen with types and lines in no time', () => {
  // The 30,000 repeated types must shrink to one before each is looked up among the lines.
  const swollen = describe(`m=video 9 RTP ${'1 '.repeat(30_000)}96`, 'a\n'.repeat(30_000), ...video.slice(1));
  const before = performance.now();
  expect(parseOffer(swollen)?.codecs).toMatchObject([{ payloadType: 96 }]);
  expect(performance.now() - before).toBeLessThan(1000);
});

test('accepts one kind of media and turns the rest down in its place', () => {
  const lines = answer(describe(...video, ...audio));
  expect(lines.filter((line) => line.startsWith('m='))).toEqual([
    'm=video 9 UDP/TLS/RTP/SAVPF 96 98 104',
    'm=audio 0 UDP/TLS/RTP/SAVPF 111 0 8',
  ]);
  // The group names the accepted section alone, as the other has port 0.
  expect(lines).toContain('a=group:BUNDLE 0');
});

test('leaves the direction and the addresses of the browser out of the connection itself', () => {
  const plain = formatPlainOffer(parseOffer(describe(...video, 'a=recvonly'))!);
  expect(plain).toContain('a=sendrecv');
  expect(plain).toContain('a=ice-ufrag:theirs');
  expect(plain).not.toContain('candidate');
});

// Nine sections are one more than the parser takes, though each of them could be served.
test.each([
  ['nothing', ''],
  ['no known codec', describe('m=audio 9 UDP/TLS/RTP/SAVPF 111', 'a=rtpmap:111 opus/48000/2')],
  ['a section that is switched off', describe('m=audio 0 UDP/TLS/RTP/SAVPF 0')],
  ['a heap of sections', describe(...Array.from({ length: 9 }, () => audio).flat())],
  ['no encryption', describe(...audio).replace(/a=fingerprint.*\r\n/, '')],
])('finds nothing to serve in %s', (_what, sdp) => {
  expect(parseOffer(sdp)).toBeNull();
});
