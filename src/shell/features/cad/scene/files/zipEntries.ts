import { inflateSync, strFromU8 } from 'fflate';

const ENTRY_MARK = 0x04034b50;
const HEADER_LENGTH = 30;
const NAME_IS_UTF8 = 0x800;
const STORED = 0;

/** The texts of a zip file by name, each unpacked only when it is read. What is no zip file has none. */
export function zipEntries(file: ArrayBuffer): Map<string, () => string> {
  const entries = new Map<string, () => string>();
  const bytes = new Uint8Array(file);
  const view = new DataView(file);
  let at = 0;
  while (at + HEADER_LENGTH <= bytes.length && view.getUint32(at, true) === ENTRY_MARK) {
    const flags = view.getUint16(at + 6, true);
    const method = view.getUint16(at + 8, true);
    const nameEnd = at + HEADER_LENGTH + view.getUint16(at + 26, true);
    const start = nameEnd + view.getUint16(at + 28, true);
    const end = start + view.getUint32(at + 18, true);
    const name = strFromU8(bytes.subarray(at + HEADER_LENGTH, nameEnd), !(flags & NAME_IS_UTF8));
    const packed = bytes.subarray(start, end);
    const size = view.getUint32(at + 22, true);
    // Without room of the right size, every entry would take and copy buffers of more than 128 KB.
    const unpack = () => inflateSync(packed, { out: new Uint8Array(size) });
    entries.set(name, () => strFromU8(method === STORED ? packed : unpack()));
    at = end;
  }
  return entries;
}
