/*
 * Checks the rewriting of session descriptions as text, with one video offer and one audio
 * description as shared input. Many expectations compare whole strings, so line ends and the order
 * of lines count as well. The last tests cover the table of bitrates and the small helpers that
 * find and read single lines.
 */
import { describe, expect, it } from 'vitest';

import { SIPQualityController } from './bitrates.ts';
import {
  excludeVideoCodec,
  findLine,
  getCodecPayloadType,
  rewriteLocalSdp,
  setVideoBitrates,
} from './sdp.ts';

/**
 * The closing line end matters: the functions split and join at it, and an unchanged description
 * must come back identical.
 */
const text = (...lines: string[]) => lines.join('\r\n') + '\r\n';

/**
 * H264 stands here twice, as 10 and 101, with the retransmission formats 11 and 102. VP9 has 100,
 * which begins with the digits of 10, so a match on prefixes would wrongly remove it.
 */
const OFFER = text(
  'v=0',
  'm=video 9 UDP/TLS/RTP/SAVPF 96 97 10 11 100 101 102',
  'a=mid:0',
  'a=sendrecv',
  'a=rtpmap:96 VP8/90000',
  'a=rtcp-fb:96 nack pli',
  'a=rtpmap:97 rtx/90000',
  'a=fmtp:97 apt=96',
  'a=rtpmap:10 H264/90000',
  'a=rtcp-fb:10 nack',
  'a=fmtp:10 profile-level-id=42e01f',
  'a=rtpmap:11 rtx/90000',
  'a=fmtp:11 apt=10',
  'a=rtpmap:100 VP9/90000',
  'a=rtcp-fb:100 nack',
  'a=rtpmap:101 H264/90000',
  'a=rtpmap:102 rtx/90000',
  'a=fmtp:102 apt=101',
);
const AUDIO = text('v=0', 'm=audio 9 UDP/TLS/RTP/SAVPF 8', 'a=mid:0', 'a=sendrecv', 'a=rtpmap:8 PCMA/8000');

describe('leaving out a codec', () => {
  it('takes its retransmissions along and keeps codecs whose number begins alike', () => {
    expect(excludeVideoCodec(OFFER, 'H264')).toBe(
      text(
        'v=0',
        'm=video 9 UDP/TLS/RTP/SAVPF 96 97 100',
        'a=mid:0',
        'a=sendrecv',
        'a=rtpmap:96 VP8/90000',
        'a=rtcp-fb:96 nack pli',
        'a=rtpmap:97 rtx/90000',
        'a=fmtp:97 apt=96',
        'a=rtpmap:100 VP9/90000',
        'a=rtcp-fb:100 nack',
      ),
    );
  });

  it('changes nothing when the codec is not offered', () => {
    expect(excludeVideoCodec(OFFER, 'AV1')).toBe(OFFER);
  });
});

describe('the local description', () => {
  it.each([
    ['sending', true, 'a=sendonly'],
    ['watching', false, 'a=recvonly'],
  ])('says what a member does who is %s, also when it passes twice', (_, isSending, direction) => {
    // LTE has a maximum of 4096, hence the bandwidth line expected below.
    const rewrite = { excluded: ['H264'], isSending, quality: 'LTE' };
    const once = rewriteLocalSdp(OFFER, rewrite);
    expect(once.split('\r\n')).toEqual(expect.arrayContaining([direction, 'b=AS:4096']));
    expect(once).toContain(
      'a=rtpmap:96 VP8/90000\r\na=fmtp:96 x-google-min-bitrate=1024; x-google-start-bitrate=2048; x-google-max-bitrate=4096\r\n',
    );
    // The second pass finds no "sendrecv" and no H264, sees that format 96 already has its fmtp
    // line, and writes the same bandwidth over the old one.
    expect(rewriteLocalSdp(once, rewrite)).toBe(once);
  });

  it('leaves sound alone', () => {
    // Even "a=sendrecv" stays, because the direction changes only where there is a video section.
    expect(rewriteLocalSdp(AUDIO, { excluded: ['VP8'], isSending: true, quality: 'LTE' })).toBe(AUDIO);
  });
});

describe('bitrates', () => {
  it('replace the bandwidth that is there, and need VP8', () => {
    const limited = OFFER.replace('a=mid:0\r\n', 'a=mid:0\r\nb=AS:300\r\n');
    // The line with 300 is overwritten in place, not joined by a second one.
    expect(setVideoBitrates(limited, { min: 1, start: 2, max: 4096 })).toContain('a=mid:0\r\nb=AS:4096\r\n');
    const withoutVp8 = excludeVideoCodec(OFFER, 'VP8');
    // The payload type of VP8 carries the limits; without it not even a bandwidth line is added.
    expect(setVideoBitrates(withoutVp8, { min: 1, start: 2, max: 3 })).toBe(withoutVp8);
  });

  // Case does not matter, and a name that is not in the table, such as 5G, gets the middle rates.
  it.each([
    ['lte', { min: 1024, start: 2048, max: 4096 }],
    ['GPRS', { min: 50, start: 100, max: 200 }],
    ['', { min: 256, start: 512, max: 1024 }],
    ['5G', { min: 256, start: 512, max: 1024 }],
  ])('of the quality "%s"', (quality, bitrates) => {
    expect(SIPQualityController.getBitrates(quality)).toEqual(bitrates);
  });
});

it('finds lines whatever their case, and reads payload types', () => {
  const lines = ['v=0', 'a=rtpmap:96 VP8/90000'];
  // Only the substring ignores case; the prefix has to match exactly. A miss gives null, since
  // index 0 is a valid hit.
  expect(findLine(lines, 'a=rtpmap', 'vp8/90000')).toBe(1);
  expect(findLine(lines, 'a=fmtp')).toBeNull();
  expect(getCodecPayloadType('a=rtpmap:100 H264/90000')).toBe('100');
  expect(getCodecPayloadType('a=mid:0')).toBeNull();
});
