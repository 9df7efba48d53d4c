const SEGMENT = 0x18538067;
const INFO = 0x1549a966;
const DURATION = 0x4489;

/** The description of a recording stands within its first bytes. */
const HEAD = 4096;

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

/** Browsers record WebM as a stream without an end: a player could neither tell its length nor seek. */
export async function withDuration(recording: Blob, milliseconds: number): Promise<Blob> {
  const bytes = new Uint8Array(await recording.slice(0, HEAD).arrayBuffer());
  const segment = find(bytes, SEGMENT, 0);
  const info = segment?.isEndless ? find(bytes, INFO, segment.content) : undefined;
  if (!info || info.end > bytes.length || find(bytes, DURATION, info.content, info.end)) return recording;

  const duration = new DataView(new ArrayBuffer(11));
  duration.setUint16(0, DURATION);
  duration.setUint8(2, 0x88);
  duration.setFloat64(3, milliseconds);
  const size = new DataView(new ArrayBuffer(2));
  size.setUint16(0, 0x4000 | (info.end - info.content + duration.byteLength));
  const { sizeStart, content, end } = info;
  const pieces = [
    recording.slice(0, sizeStart),
    size,
    recording.slice(content, end),
    duration,
    recording.slice(end),
  ];
  return new Blob(pieces, { type: recording.type });
}
