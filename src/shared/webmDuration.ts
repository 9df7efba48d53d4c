const SEGMENT = 0x18538067;
const INFO = 0x1549a966;
const DURATION = 0x4489;

/** The description of a recording stands within its first bytes. */
export const HEAD_LENGTH = 4096;

/** The first byte of an id or a size says how long it is. */
const lengthOf = (first = 0) => Math.clz32(first) - 23;

const numberOf = (bytes: Iterable<number>) => [...bytes].reduce((sum, byte) => sum * 256 + byte, 0);

function elementAt(bytes: Uint8Array, start: number) {
  const sizeStart = start + lengthOf(bytes[start]);
  const length = lengthOf(bytes[sizeStart]);
  const content = sizeStart + length;
  const mask = 0xff >> length;
  const [first = 0, ...rest] = bytes.subarray(sizeStart, content);
  return {
    id: numberOf(bytes.subarray(start, sizeStart)),
    sizeStart,
    content,
    end: content + numberOf([first & mask, ...rest]),
    isEndless: (first & mask) === mask && rest.every((byte) => byte === 0xff),
  };
}

function find(bytes: Uint8Array, id: number, start: number, end = bytes.length) {
  for (let place = start; place < end;) {
    const element = elementAt(bytes, place);
    if (element.id === id) return element;
    place = element.end;
  }
  return undefined;
}

function floatOf(value: number, length: number) {
  const bytes = new Uint8Array(length);
  if (length === 4) new DataView(bytes.buffer).setFloat32(0, value);
  else new DataView(bytes.buffer).setFloat64(0, value);
  return bytes;
}

/**
 * Browsers record WebM as a stream without an end: a player could neither tell its length nor seek. Gives what stands
 * in place of the first `bytes` of a recording; anything else than such a stream stays as it is.
 */
export function headWithDuration(bytes: Uint8Array, milliseconds: number): Uint8Array<ArrayBuffer> {
  const head = bytes.subarray(0, HEAD_LENGTH);
  const segment = milliseconds > 0 ? find(head, SEGMENT, 0) : undefined;
  const info = segment?.isEndless ? find(head, INFO, segment.content) : undefined;
  const copy = Uint8Array.from(bytes);
  if (!info || info.end > head.length) return copy;

  const { sizeStart, content, end } = info;
  const known = find(head, DURATION, content, end);
  if (known) {
    // Some browsers keep the place free, with a duration of nothing.
    const place = copy.subarray(known.content, known.end);
    if ([4, 8].includes(place.length) && numberOf(place) === 0)
      place.set(floatOf(milliseconds, place.length));
    return copy;
  }

  const duration = [DURATION >> 8, DURATION & 0xff, 0x88, ...floatOf(milliseconds, 8)];
  const size = end - content + duration.length;
  const described = [...head.subarray(0, sizeStart), 0x40 | (size >> 8), size & 0xff];
  described.push(...head.subarray(content, end), ...duration);
  const whole = new Uint8Array(described.length + bytes.length - end);
  whole.set(described);
  whole.set(bytes.subarray(end), described.length);
  return whole;
}

export async function withDuration(recording: Blob, milliseconds: number): Promise<Blob> {
  const head = new Uint8Array(await recording.slice(0, HEAD_LENGTH).arrayBuffer());
  const pieces = [headWithDuration(head, milliseconds), recording.slice(HEAD_LENGTH)];
  return new Blob(pieces, { type: recording.type });
}
