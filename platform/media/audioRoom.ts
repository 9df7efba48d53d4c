/*
 * Mixes the sound of a room's members and sends each of them the others' voices every 20 ms.
 * Arriving packets are decoded into the sender's voice buffer; the timer takes a frame from each
 * buffer, adds them up, and encodes the sum for each receiver without his own part. The timer runs
 * from creation, also while the room is empty, until `close` is called.
 */
import { aLaw, muLaw, type G711 } from './g711.ts';
import type { Member, Room } from './room.ts';
import { formatRtp, isRtcp, parseRtp } from './rtp.ts';
import type { CodecName } from './sdp.ts';
import { createVoice, type Voice } from './voice.ts';

const FRAME_MS = 20;
const FRAME = 160;

const codecs: Partial<Record<CodecName, G711>> = { PCMU: muLaw, PCMA: aLaw };

interface Seat {
  voice: Voice;
  sequence: number;
  timestamp: number;
}

/** Everybody hears everybody else. */
export function createAudioRoom(): Room {
  const seats = new Map<Member, Seat>();
  let due = performance.now() + FRAME_MS;
  let timer = setTimeout(tick, FRAME_MS);

  /** Timers run late, and a late one must not slow the sound down: frames follow the clock. */
  function tick() {
    const now = performance.now();
    // More than 200 ms behind, the missed frames are given up: 250 ms late would otherwise send 13
    // at once.
    if (now - due > 10 * FRAME_MS) due = now;
    for (; due <= now; due += FRAME_MS) sendFrame();
    timer = setTimeout(tick, due - performance.now());
  }

  function sendFrame() {
    const voices = new Map<Member, Int16Array>();
    for (const [member, { voice }] of seats) {
      const frame = voice.read(FRAME);
      if (frame) voices.set(member, frame);
    }
    const sum = addUp(voices.values());
    // Members without a frame of their own all hear the same sum, so it is encoded once per codec.
    const forSilent = new Map<G711, Buffer>();
    for (const [member, seat] of seats) {
      const [first] = member.codecs;
      const codec = first && codecs[first.name];
      // A member skipped here has still been read above, so the others hear him.
      if (!codec || !member.receives) continue;
      const own = voices.get(member);
      let payload = own ? undefined : forSilent.get(codec);
      if (!payload) {
        payload = codec.encode(mixFor(sum, own));
        if (!own) forSilent.set(codec, payload);
      }
      seat.sequence += 1;
      seat.timestamp += FRAME;
      member.send(formatRtp({ ...seat, payloadType: first.payloadType, ssrc: member.ssrc, payload }));
    }
  }

  return {
    update(member) {
      // A later update keeps the seat, so sequence and timestamp run on in the stream.
      if (!seats.has(member)) seats.set(member, { voice: createVoice(), sequence: 0, timestamp: 0 });
    },
    receive(member, packet) {
      const rtp = isRtcp(packet) ? null : parseRtp(packet);
      if (!rtp || !member.sends) return;
      // Sound may come in any of the member's codecs that the table has, while only the first is
      // used for sending.
      const name = member.codecs.find(({ payloadType }) => payloadType === rtp.payloadType)?.name;
      const codec = name && codecs[name];
      if (codec) seats.get(member)?.voice.write(codec.decode(rtp.payload));
    },
    leave: (member) => void seats.delete(member),
    isEmpty: () => seats.size === 0,
    close: () => clearTimeout(timer),
  };
}

export function addUp(frames: Iterable<Int16Array>): Int32Array {
  const sum = new Int32Array(FRAME);
  for (const frame of frames) {
    for (let index = 0; index < FRAME; index += 1) sum[index]! += frame[index]!;
  }
  return sum;
}

/** Nobody hears himself; what is too loud is cut, not wrapped. */
export function mixFor(sum: Int32Array, own?: Int16Array): Int16Array {
  return Int16Array.from(sum, (value, index) =>
    Math.max(-32_768, Math.min(32_767, value - (own?.[index] ?? 0))),
  );
}
