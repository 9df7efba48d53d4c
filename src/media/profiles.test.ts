import { expect, it, onTestFinished, vi } from 'vitest';

import { captureDevices } from './captureDevices.ts';
import { shellProfile } from './shellProfile.ts';
import type { MediaConfiguration } from './sipConfiguration.ts';
import { connectionTestProfile, getMatchingStats } from './testSession.ts';

const HOST = 'a=candidate:1 1 udp 1 own.local 9 typ host';
const OFFER = [
  'm=video 9 RTP 96 98',
  'a=mid:video',
  'a=sendrecv',
  'a=rtpmap:96 VP8/90000',
  'a=rtpmap:98 VP9/90000',
  HOST,
];

const configured = (change: Partial<MediaConfiguration>): MediaConfiguration => ({
  room: '1',
  media: { audio: false, video: true, stream: false },
  rtcOfferConstraints: { offerToReceiveAudio: false, offerToReceiveVideo: true },
  elements: {},
  ...change,
});

const RELAY = 'a=candidate:2 1 udp 1 10.0.0.1 9 typ relay';
const codecs = { exclude: ['VP9'] };

it.each([
  ['shell', { codecs }, [], ['m=video 9 RTP 96', 'a=sendonly'], ['m=video 9 RTP 96 98', 'a=sendrecv']],
  ['shell', { codecs: {} }, [], [], []],
  [
    'shell',
    { quality: 'LTE' },
    [],
    ['b=AS:4096', 'a=fmtp:96 x-google-min-bitrate=1024; x-google-max-bitrate=4096'],
    [],
  ],
  ['test', { codecs: { exclude: [] } }, [], ['a=sendonly'], ['a=sendrecv']],
  ['test', { codecs: { exclude: [] } }, [RELAY], ['a=sendonly'], ['a=sendrecv', HOST]],
  [
    'test',
    { quality: { qualityParams: { bitrate: 300 } } },
    [],
    ['b=AS:300', 'a=fmtp:96 x-google-min-bitrate=300; x-google-max-bitrate=300'],
    [],
  ],
])('the %s profile rewrites an offer with %j and %j', (name, change, more, added, removed) => {
  const before = [...OFFER, ...more, ''];
  const profile = name === 'shell' ? shellProfile() : connectionTestProfile(false);
  const after = profile.rewriteLocal(before.join('\r\n'), configured(change)).split('\r\n');
  expect(after.filter((line) => !before.includes(line))).toEqual(added);
  expect(before.filter((line) => !after.includes(line))).toEqual(removed);
});

const connectionWith = (report: unknown, iceConnectionState = 'connected') =>
  ({ iceConnectionState, getStats: async () => report }) as RTCPeerConnection;

/** The statistics of a sending microphone as the iOS app's versions give them. */
function olderReport(values: Record<string, number>) {
  const names = () => Object.keys(values);
  const entry = { id: 'ssrc_1_send', type: 'ssrc', names, stat: (name: string) => values[name]?.toString() };
  const entries = [entry];
  return { result: () => entries, values: () => entries, forEach: entries.forEach.bind(entries) };
}
const newerReport = (values: Record<string, number>) =>
  new Map([['ssrc_1_send', { reportId: 'ssrc_1_send', type: 'ssrc', values }]]);

it.each([
  ['an older', olderReport],
  ['a newer', newerReport],
])(
  'judges the connection of %s iOS app by its statistics, and believes a complete one',
  async (_, reportOf) => {
    const read = shellProfile().createMeter();
    const look = (bytesSent: number, totalAudioEnergy: number, state?: string) =>
      read(connectionWith(reportOf({ bytesSent, totalAudioEnergy }), state));
    expect(await look(10, 0, 'completed')).toEqual({ isConnected: false, thresholdReached: false });
    await look(20, 0);
    expect(await look(30, 0.01)).toEqual({ isConnected: true, thresholdReached: true });
    await look(30, 0.01);
    await look(30, 0.01);
    expect((await look(30, 0.01)).isConnected).toBe(false);
    expect((await look(30, 0.01, 'completed')).isConnected).toBe(true);
    expect((await read(null)).isConnected).toBe(false);
  },
);

it('finds statistics by the words in their identifiers', async () => {
  const browser = connectionWith(new Map(['Pair_1', 'pair_2', 'Codec_1'].map((id) => [id, { id }])));
  expect(await getMatchingStats(browser, 'PAIR', false)).toEqual({ id: 'Pair_1' });
  expect(await getMatchingStats(browser, ['pair', 'track'], false)).toEqual({ pair: { id: 'pair_2' } });
  await expect(getMatchingStats(browser, 'track', false)).rejects.toThrow('No matching entry found');
  await expect(getMatchingStats(browser, '', false)).rejects.toThrow('No word(s) for matching stats defined');
  const phone = connectionWith(olderReport({ bytesSent: 5 }));
  expect(await getMatchingStats(phone, 'send', true)).toEqual({ bytesSent: '5' });
});

it.each([
  ['a browser', [], 'Chrome/120', 'getUserMedia', 'new'],
  ['a browser', [], 'Chrome/120', 'getDisplayMedia', 'screen'],
  ['the desktop program', ['isDesktopHost', 'listsScreens'], 'Chrome/120', 'getDisplayMedia', 'new'],
  ['one that lists no screens', ['isDesktopHost'], 'Chrome/120', 'getDisplayMedia', 'screen'],
  ['voice glasses', ['isVuzix', 'isHmt1'], 'Chrome/120', 'getUserMedia', 'old'],
  ['glasses with a known web view', ['isVuzix'], 'Chrome/120', 'getUserMedia', 'new'],
  ['glasses with a nameless one', ['isVuzix'], 'Android', 'getUserMedia', 'old'],
] as const)(
  '%s (%j, %s) answers %s with the %s call',
  async (_, facts: readonly string[], userAgent, call, used) => {
    const is = (fact: string) => () => facts.includes(fact);
    vi.stubGlobal('nodeRequire', () => ({ desktopCapturer: is('listsScreens')() ? {} : undefined }));
    onTestFinished(() => void vi.unstubAllGlobals());
    const devices = captureDevices(
      {
        isIOSApp: is('isIOSApp'),
        isDesktopHost: is('isDesktopHost'),
        isHmt1: is('isHmt1'),
        isVuzix: is('isVuzix'),
      },
      {
        userAgent,
        mediaDevices: {
          getUserMedia: vi.fn().mockResolvedValue('new'),
          getDisplayMedia: vi.fn().mockResolvedValue('screen'),
        },
        webkitGetUserMedia: vi.fn().mockImplementation((_, done) => done('old')),
      },
    );
    expect(await devices?.[call]?.({ video: true })).toBe(used);
  },
);
