/*
 * Keeps one sender's recent packets in a ring indexed by sequence number, so that a missed one can
 * be found again, and counts arrivals for the reports. Each report covers the time since the one
 * before and starts the count anew.
 */
import { isNewer, type Reception, type RtpPacket } from './rtp.ts';

const KEPT = 600;

/** What arrived of one sender's picture: kept for those who miss a packet, counted for its reports. */
export interface VideoStream {
  readonly ssrc: number;
  readonly payloadType: number;
  /** False for a packet that was here before. */
  add(rtp: RtpPacket, packet: Buffer): boolean;
  find(sequence: number): Buffer | undefined;
  report(): Reception;
}

export function createVideoStream({ ssrc, payloadType, sequence }: RtpPacket): VideoStream {
  const kept: (Buffer | undefined)[] = Array.from({ length: KEPT });
  let highest = sequence - 1;
  let received = 0;
  let reported = highest;

  function find(sequence: number): Buffer | undefined {
    const packet = kept[sequence % KEPT];
    // Numbers 5 and 605 share a slot, so the number in the packet's own header decides.
    return packet?.readUInt16BE(2) === sequence ? packet : undefined;
  }

  return {
    ssrc,
    payloadType,
    add({ sequence }, packet) {
      if (find(sequence)) return false;
      kept[sequence % KEPT] = packet;
      received += 1;
      // Grows past 16 bits: after 65535, number 0 adds (0 - 65535) & 0xffff = 1 and gives 65536.
      if (isNewer(sequence, highest & 0xffff)) highest += (sequence - highest) & 0xffff;
      return true;
    },
    find,
    report() {
      const expected = highest - reported;
      // Late packets can make received exceed expected.
      const lost = Math.max(0, expected - received);
      reported = highest;
      received = 0;
      return {
        ssrc,
        fractionLost: lost === 0 ? 0 : Math.min(255, Math.floor((lost * 256) / expected)),
        highestSequence: highest,
      };
    },
  };
}
