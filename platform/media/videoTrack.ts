import type { Member } from './room.ts';
import type { RtpPacket } from './rtp.ts';
import type { VideoStream } from './videoStream.ts';

const TICKS_PER_MS = 90;

/** The one unbroken picture that a receiver sees, whoever sends it. */
export interface VideoTrack {
  shows(stream: VideoStream): boolean;
  /** The packet begins a key frame of a new stream: the numbering goes on where it was. */
  begin(stream: VideoStream, first: RtpPacket, payloadType: number): void;
  stop(): void;
  pass(packet: Buffer): void;
  /** The sender's number of a packet that this receiver misses. */
  sourceOf(sequence: number): number | null;
}

export function createVideoTrack(
  receiver: Pick<Member, 'ssrc' | 'send'>,
  clock = () => performance.now(),
): VideoTrack {
  let shown: VideoStream | null = null;
  let payloadType = 0;
  let sequenceShift = 0;
  let timestampShift = 0;
  /** How far the numbering has come since the stream began: what is older belongs to the one before. */
  let length = 0;
  let last = { sequence: 0, timestamp: 0, at: clock() };

  const stepsAhead = (sequence: number) => ((sequence - last.sequence + 0x8000) & 0xffff) - 0x8000;

  return {
    shows: (stream) => shown === stream,
    begin(stream, first, type) {
      shown = stream;
      payloadType = type;
      length = 0;
      sequenceShift = last.sequence + 1 - first.sequence;
      const passed = Math.max(1, Math.round((clock() - last.at) * TICKS_PER_MS));
      timestampShift = last.timestamp + passed - first.timestamp;
    },
    stop() {
      shown = null;
    },
    pass(packet) {
      const sequence = (packet.readUInt16BE(2) + sequenceShift) & 0xffff;
      const timestamp = (packet.readUInt32BE(4) + timestampShift) >>> 0;
      const ahead = stepsAhead(sequence);
      if (ahead <= -length) return;
      if (ahead > 0) {
        length += ahead;
        last = { sequence, timestamp, at: clock() };
      }
      const copy = Buffer.from(packet);
      copy.writeUInt8((packet.readUInt8(1) & 0x80) | payloadType, 1);
      copy.writeUInt16BE(sequence, 2);
      copy.writeUInt32BE(timestamp, 4);
      copy.writeUInt32BE(receiver.ssrc, 8);
      receiver.send(copy);
    },
    sourceOf(sequence) {
      const ahead = stepsAhead(sequence);
      if (!shown || ahead > 0 || ahead <= -length) return null;
      return (sequence - sequenceShift) & 0xffff;
    },
  };
}
