/** What a browser sends over one media connection: RTP packets, and RTCP reports and wishes. */

const KEY_FRAME_WANTED = 1;
const FULL_FRAME_WANTED = 4;
const BITRATE_LIMIT = 15;
/**
 * The four letters as one number, to be compared and written like any other word.
 */
const REMB = Buffer.from('REMB').readUInt32BE();
const REPORT = 201;
const LOSS = 205;
const PAYLOAD_FEEDBACK = 206;

export interface RtpPacket {
  payloadType: number;
  sequence: number;
  timestamp: number;
  ssrc: number;
  payload: Buffer;
}

/**
 * RTP and RTCP share one connection and differ in the second byte. RTP has its marker bit and
 * payload type there, so types 64 to 95 with the marker set would be taken for RTCP.
 */
export function isRtcp(packet: Buffer): boolean {
  const type = packet[1] ?? 0;
  return type >= 192 && type <= 223;
}

/**
 * Gives null for what is too short, of another version than 2, or longer by its own account than
 * it is. The payload is a view into the packet's memory, not a copy.
 */
export function parseRtp(packet: Buffer): RtpPacket | null {
  if (packet.length < 12) return null;
  const first = packet.readUInt8(0);
  // The low four bits count the contributing sources, four bytes each. With one of them and an
  // extension of two words the payload begins at 12 + 4 + 4 + 8 = 28.
  let start = 12 + (first & 0x0f) * 4;
  if (first >> 6 !== 2 || packet.length < start) return null;
  if (first & 0x10) {
    if (packet.length < start + 4) return null;
    start += 4 + packet.readUInt16BE(start + 2) * 4;
  }
  // The last byte tells how many bytes of padding there are, itself included.
  const padding = first & 0x20 ? packet.readUInt8(packet.length - 1) : 0;
  if (start + padding > packet.length) return null;
  return {
    payloadType: packet.readUInt8(1) & 0x7f,
    sequence: packet.readUInt16BE(2),
    timestamp: packet.readUInt32BE(4),
    ssrc: packet.readUInt32BE(8),
    payload: packet.subarray(start, packet.length - padding),
  };
}

export function formatRtp({ payloadType, sequence, timestamp, ssrc, payload }: RtpPacket): Buffer {
  // The memory comes unzeroed, but the twelve header bytes and the payload overwrite all of it.
  const packet = Buffer.allocUnsafe(12 + payload.length);
  packet.writeUInt8(0x80, 0);
  packet.writeUInt8(payloadType, 1);
  // Numbers that have grown past their field wrap here; without that the write would throw.
  packet.writeUInt16BE(sequence & 0xffff, 2);
  packet.writeUInt32BE(timestamp >>> 0, 4);
  packet.writeUInt32BE(ssrc, 8);
  payload.copy(packet, 12);
  return packet;
}

/** Sequence numbers begin again after 65,535. */
export function isNewer(sequence: number, than: number): boolean {
  // The distance is taken around the circle: 2 is newer than 65,535, as it lies 3 ahead. At
  // exactly half the circle neither is newer.
  return sequence !== than && ((sequence - than) & 0xffff) < 0x8000;
}

export interface Feedback {
  wantsKeyFrame: boolean;
  missing: number[];
  /** The share of packets lost since the last report. */
  loss?: number;
  /** The bits a second that the browser thinks its line can take. */
  estimate?: number;
}

export function parseFeedback(packet: Buffer): Feedback {
  const feedback: Feedback = { wantsKeyFrame: false, missing: [] };
  let start = 0;
  // Several RTCP packets may come in one. Each gives its length in words after the first, and one
  // that claims more than is there ends the reading, while what was found before it counts.
  while (start + 4 <= packet.length) {
    const form = packet.readUInt8(start) & 0x1f;
    const type = packet.readUInt8(start + 1);
    const end = start + 4 + packet.readUInt16BE(start + 2) * 4;
    if (end > packet.length) break;
    if (type === PAYLOAD_FEEDBACK && (form === KEY_FRAME_WANTED || form === FULL_FRAME_WANTED)) {
      feedback.wantsKeyFrame = true;
    }
    // The first report block begins at byte 8 and fills 24, hence 32. A loss of 64 becomes 0.25.
    if (type === REPORT && form > 0 && end >= start + 32) feedback.loss = packet.readUInt8(start + 12) / 256;
    const isLimit = type === PAYLOAD_FEEDBACK && form === BITRATE_LIMIT && end >= start + 20;
    if (isLimit && packet.readUInt32BE(start + 12) === REMB) {
      const word = packet.readUInt32BE(start + 16);
      // 18 bits of mantissa under 6 of exponent: 250,000 and 2 give 1,000,000. A power is used
      // because a shift would overflow 32 bits.
      feedback.estimate = (word & 0x3ffff) * 2 ** ((word >> 18) & 0x3f);
    }
    if (type === LOSS && form === 1) {
      for (let entry = start + 12; entry + 4 <= end; entry += 4) {
        const first = packet.readUInt16BE(entry);
        const next16 = packet.readUInt16BE(entry + 2);
        feedback.missing.push(first);
        for (let bit = 0; bit < 16; bit += 1) {
          // Each bit stands for one of the 16 numbers after the first: 100 with bits 0 and 2 means
          // 100, 101 and 103.
          if (next16 & (1 << bit)) feedback.missing.push((first + bit + 1) & 0xffff);
        }
      }
    }
    start = end;
  }
  return feedback;
}

function formatRtcp(form: number, type: number, words: number[]): Buffer {
  const packet = Buffer.allocUnsafe(4 + words.length * 4);
  packet.writeUInt8(0x80 | form, 0);
  packet.writeUInt8(type, 1);
  packet.writeUInt16BE(words.length, 2);
  // Shifted words such as a loss of 200 << 24 are negative in JavaScript, and the write would
  // throw without `>>> 0`.
  for (const [index, word] of words.entries()) packet.writeUInt32BE(word >>> 0, 4 + index * 4);
  return packet;
}

export interface Reception {
  ssrc: number;
  /** Lost since the last report, in 256ths. */
  fractionLost: number;
  /** The highest sequence number, with the rounds of the numbering in the upper half. */
  highestSequence: number;
}

export function formatReport(from: number, reception?: Reception): Buffer {
  if (!reception) return formatRtcp(0, REPORT, [from]);
  const { ssrc, fractionLost, highestSequence } = reception;
  return formatRtcp(1, REPORT, [from, ssrc, fractionLost << 24, highestSequence, 0, 0, 0]);
}

export function formatKeyFrameRequest(from: number, ssrc: number): Buffer {
  return formatRtcp(KEY_FRAME_WANTED, PAYLOAD_FEEDBACK, [from, ssrc]);
}

export function formatResendRequest(from: number, ssrc: number, missing: number[]): Buffer {
  // Every number gets an entry of its own, with the 16 bits for its followers left empty.
  return formatRtcp(1, LOSS, [from, ssrc, ...missing.map((sequence) => sequence << 16)]);
}

/** Without this word (REMB) a browser's video stays at its lowest rate. */
export function formatBitrateLimit(from: number, ssrc: number, bitsPerSecond: number): Buffer {
  // The smallest exponent with which the mantissa fits in 18 bits: 1,000,000 gives 2 and 250,000.
  // Rates below 262,143 need none.
  const exponent = Math.max(0, Math.ceil(Math.log2(bitsPerSecond / 0x3ffff)));
  const mantissa = Math.floor(bitsPerSecond / 2 ** exponent);
  return formatRtcp(BITRATE_LIMIT, PAYLOAD_FEEDBACK, [
    from,
    0,
    REMB,
    (1 << 24) | (exponent << 18) | mantissa,
    ssrc,
  ]);
}
