/*
 * Tests the video room from outside, with members whose `send` collects packets in an array.
 * `join` adds such a member and splits what he got into pictures and feedback; `film` feeds the
 * room one packet from a sender. Timers are fake, so reports and repeated key frame requests come
 * only when a test advances the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { Member, Room } from './room.ts';
import {
  formatBitrateLimit,
  formatReport,
  formatResendRequest,
  formatRtp,
  isRtcp,
  parseFeedback,
  parseRtp,
} from './rtp.ts';
import { createVideoRoom } from './videoRoom.ts';

const keyFrame = Buffer.from([0x10, 0x00, 1]);
const nextFrame = Buffer.from([0x10, 0x01, 2]);

let room: Room;
// The clock has to be fake before the room exists, because the room starts its intervals when it
// is created.
beforeEach(() => {
  vi.useFakeTimers();
  room = createVideoRoom();
});
afterEach(() => {
  room.close();
  vi.useRealTimers();
});

/**
 * A member either sends or receives here. His payload type may differ from the sender's, and the
 * room has to translate it.
 */
function join(ssrc: number, direction: { sends: boolean }, payloadType = 96) {
  const received: Buffer[] = [];
  const member: Member = {
    ssrc,
    codecs: [{ name: 'VP8', payloadType, format: '' }],
    sends: direction.sends,
    receives: !direction.sends,
    send: (packet) => received.push(packet),
  };
  room.update(member);
  return {
    member,
    pictures: () => received.filter((packet) => !isRtcp(packet)).map((packet) => parseRtp(packet)!),
    wishes: () => received.filter(isRtcp).map((packet) => parseFeedback(packet)),
  };
}

/**
 * Derives the timestamp from the sequence number: 3000 ticks of the 90 kHz video clock are a
 * thirtieth of a second.
 */
function film(sender: Member, ssrc: number, sequence: number, payload: Buffer) {
  const timestamp = sequence * 3000;
  room.receive(sender, formatRtp({ payloadType: 96, sequence, timestamp, ssrc, payload }));
}

test('a late member waits for a key frame, which is asked for at once', () => {
  const sender = join(1, { sends: true });
  film(sender.member, 11, 65_534, keyFrame);
  const late = join(2, { sends: false }, 120);
  expect(sender.wishes()).toEqual([{ wantsKeyFrame: true, missing: [] }]);

  film(sender.member, 11, 65_535, nextFrame);
  expect(late.pictures()).toEqual([]);
  // The sender's 16-bit numbers wrap from 65,535 to 0. The viewer's own start at 1 with this key
  // frame, so he sees no gap.
  film(sender.member, 11, 0, keyFrame);
  film(sender.member, 11, 1, nextFrame);
  expect(late.pictures()).toMatchObject([
    { ssrc: 2, payloadType: 120, sequence: 1, payload: keyFrame },
    { ssrc: 2, payloadType: 120, sequence: 2, payload: nextFrame },
  ]);
});

test('an unheard request for a key frame is repeated, but never in a hurry', () => {
  const sender = join(1, { sends: true });
  film(sender.member, 11, 1, nextFrame);
  const asked = () => sender.wishes().filter(({ wantsKeyFrame }) => wantsKeyFrame).length;
  join(2, { sends: false });
  join(3, { sends: false });
  // The third member joins right after the first request, so that one serves him too.
  expect(asked()).toBe(1);
  // The timer ticks at 200 and 400 ms, and each tick repeats the request.
  vi.advanceTimersByTime(400);
  expect(asked()).toBe(3);
  film(sender.member, 11, 2, keyFrame);
  vi.advanceTimersByTime(1000);
  expect(asked()).toBe(3);
});

test('a new sender continues the same picture; when he leaves, the former one is back', () => {
  const first = join(1, { sends: true });
  const viewer = join(2, { sends: false });
  film(first.member, 11, 500, keyFrame);
  const second = join(3, { sends: true });
  // Ignored, as the second member is already the shown sender, though he hasn't sent anything yet.
  film(first.member, 11, 501, nextFrame);
  vi.advanceTimersByTime(100);
  film(second.member, 33, 9000, keyFrame);
  room.leave(second.member);
  film(first.member, 11, 502, keyFrame);

  const pictures = viewer.pictures();
  expect(pictures.map(({ ssrc, sequence }) => [ssrc, sequence])).toEqual([
    [2, 1],
    [2, 2],
    [2, 3],
  ]);
  // The 100 ms between the two pictures are 9000 ticks at 90 kHz, although the senders' own
  // timestamps are 1,500,000 and 27,000,000.
  expect(pictures[1]!.timestamp - pictures[0]!.timestamp).toBe(9000);
});

test('a missed packet is sent again, and fetched from the sender if it never came', () => {
  const sender = join(1, { sends: true });
  const viewer = join(2, { sends: false });
  film(sender.member, 11, 100, keyFrame);
  film(sender.member, 11, 101, nextFrame);
  film(sender.member, 11, 103, nextFrame);

  // The viewer's 2 is the sender's 101 and still kept, so it is sent again. His 3 is 102, which
  // never came and is fetched; 900 was never sent to him and is dropped.
  room.receive(viewer.member, formatResendRequest(2, 2, [2, 3, 900]));
  expect(viewer.pictures().map(({ sequence }) => sequence)).toEqual([1, 2, 4, 2]);
  expect(sender.wishes().at(-1)).toEqual({ wantsKeyFrame: false, missing: [102] });
  film(sender.member, 11, 102, nextFrame);
  // The second copy must not reach the viewer.
  film(sender.member, 11, 102, nextFrame);
  expect(viewer.pictures().map(({ sequence }) => sequence)).toEqual([1, 2, 4, 2, 3]);
});

test('the sender may send what the weakest watcher can take, and more when that one recovers or leaves', () => {
  const sender = join(1, { sends: true });
  const [good, weak] = [join(2, { sends: false }), join(3, { sends: false })];
  let sequence = 0;
  /** A second of 800 kbit/s, then the watcher's word about it. */
  function limitAfter({ member }: typeof weak, { fractionLost = 0, estimate = 0 }) {
    // With 12 bytes of RTP header a packet has 1000 bytes, and a hundred of them are 800 kbit.
    // Each starts like a key frame, so the watchers' pictures begin with the first one.
    const picture = Buffer.concat([keyFrame], 988);
    for (let packet = 0; packet < 100; packet += 1) film(sender.member, 11, (sequence += 1), picture);
    room.receive(member, formatReport(9, { ssrc: member.ssrc, fractionLost, highestSequence: sequence }));
    if (estimate) room.receive(member, formatBitrateLimit(9, member.ssrc, estimate));
    vi.advanceTimersByTime(1000);
    return sender.wishes().at(-1)!.estimate!;
  }

  expect(limitAfter(good, { estimate: 100_000 })).toBe(4_096_000);
  expect(limitAfter(weak, { fractionLost: 128, estimate: 500_000 })).toBe(340_000);
  expect(limitAfter(weak, { estimate: 160_000 })).toBe(160_000);
  // The good watcher reports no loss, yet the limit stays: the lowest rate among the watchers
  // counts.
  expect(limitAfter(good, {})).toBe(160_000);
  expect(limitAfter(weak, { estimate: 160_000 })).toBe(160_000);
  expect(limitAfter(weak, { estimate: 161_000 })).toBe(172_800);
  expect(limitAfter(weak, { fractionLost: 255 })).toBe(80_000);
  expect(limitAfter(weak, {})).toBeGreaterThan(80_000);
  room.leave(weak.member);
  expect(limitAfter(good, {})).toBe(4_096_000);
});

test.each([[''], ['80'], ['8f600001000000000000000b'], ['b0600001000000000000000bbede0fff']])(
  'passes nothing on of the broken packet "%s"',
  (hex) => {
    const sender = join(1, { sends: true });
    const viewer = join(2, { sends: false });
    // The same bytes arrive as a packet of the sender and, behind two more, as one of the viewer.
    // An exception would fail the test as well.
    room.receive(sender.member, Buffer.from(hex, 'hex'));
    room.receive(viewer.member, Buffer.from(`81cd${hex}`, 'hex'));
    expect(viewer.pictures()).toEqual([]);
  },
);
