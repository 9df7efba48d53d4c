/*
 * Tells from the first bytes of a packet's payload whether a key frame starts in it, with one
 * check for each video codec; any other codec passes, its packets needing no earlier ones.
 */
import type { CodecName } from './sdp.ts';

/** Whether a decoder that has seen nothing yet can begin with this packet. */
export function beginsKeyFrame(codec: CodecName, payload: Buffer): boolean {
  switch (codec) {
    case 'VP8':
      return beginsVp8KeyFrame(payload);
    case 'VP9':
      return beginsVp9KeyFrame(payload);
    case 'H264':
      return beginsWithH264Parameters(payload);
    default:
      return true;
  }
}

function beginsVp8KeyFrame(payload: Buffer): boolean {
  // Missing bytes count as 0, so an empty payload fails the next check, which wants the start of
  // partition 0.
  const [descriptor = 0, extensions = 0, pictureId = 0] = payload;
  if ((descriptor & 0x1f) !== 0x10) return false;
  let length = 1;
  if (descriptor & 0x80) {
    length += 1;
    if (extensions & 0x80) length += pictureId & 0x80 ? 2 : 1;
    if (extensions & 0x40) length += 1;
    if (extensions & 0x30) length += 1;
  }
  // The descriptor's length varies: 0x90 0x80 0x81 0x23 has a two-byte picture id, so the frame is
  // at index 4.
  const frame = payload[length];
  return frame !== undefined && (frame & 0x01) === 0;
}

function beginsVp9KeyFrame(payload: Buffer): boolean {
  const [descriptor] = payload;
  if (descriptor === undefined) return false;
  const dependsOnOthers = descriptor & 0x40;
  const beginsFrame = descriptor & 0x08;
  if (dependsOnOthers || !beginsFrame) return false;
  if (!(descriptor & 0x20)) return true;
  // The layer byte follows a picture id of no, one or two bytes. Only the lowest spatial layer can
  // begin a picture.
  const layers = payload[1 + (descriptor & 0x80 ? ((payload[1] ?? 0) & 0x80 ? 2 : 1) : 0)] ?? 0;
  return (layers & 0x0e) === 0;
}

/** The parameter sets come first, alone or bundled with others. */
function beginsWithH264Parameters(payload: Buffer): boolean {
  const type = (payload[0] ?? 0) & 0x1f;
  // In a bundle (24), one header byte and two size bytes precede the first unit.
  return type === 7 || (type === 24 && ((payload[3] ?? 0) & 0x1f) === 7);
}
