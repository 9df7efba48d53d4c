import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { pipeline } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { crc32, createInflateRaw } from 'node:zlib';

import { HTTPException } from 'hono/http-exception';

const END_MARK = Buffer.from('PK\u0005\u0006');
/** The closing record with the longest comment. */
const LONGEST_END = 22 + 0xffff;
const LARGEST_DIRECTORY = 1024 * 1024;
const DEFLATED = 8;

export interface ZipEntry {
  name: string;
  /** Unpacked. `content` never gives more. */
  size: number;
  content(): AsyncGenerator<Buffer>;
}

export const invalidArchive = () => new HTTPException(400, { message: 'InvalidArchive' });

/** The entries of a zip file by its directory. Each is unpacked piece by piece, beside the thread that serves calls. */
export async function readZip(path: string): Promise<ZipEntry[]> {
  const stream = (start: number, length: number) =>
    createReadStream(path, { start, end: start + length - 1 });
  const bytes = async (start: number, length: number) => buffer(stream(start, length));

  function entryOf(name: string, head: Buffer): ZipEntry {
    const size = head.readUInt32LE(24);
    async function* content() {
      let [given, checksum] = [0, 0];
      try {
        const place = head.readUInt32LE(42);
        const own = await bytes(place, 30);
        const packed = stream(
          place + 30 + own.readUInt16LE(26) + own.readUInt16LE(28),
          head.readUInt32LE(20),
        );
        // A failure of either stream reaches the loop below.
        const pieces =
          head.readUInt16LE(10) === DEFLATED ? pipeline(packed, createInflateRaw(), () => {}) : packed;
        for await (const piece of pieces) {
          given += piece.length;
          if (given > size) break;
          checksum = crc32(piece, checksum);
          yield piece;
        }
      } catch {
        throw invalidArchive();
      }
      if (given !== size || checksum !== head.readUInt32LE(16)) throw invalidArchive();
    }
    return { name, size, content };
  }

  try {
    let { size: unclaimed } = await stat(path);
    const tail = await bytes(Math.max(0, unclaimed - LONGEST_END), LONGEST_END);
    const end = tail.subarray(tail.lastIndexOf(END_MARK));
    const entries: ZipEntry[] = [];
    let rest = await bytes(end.readUInt32LE(16), Math.min(end.readUInt32LE(12), LARGEST_DIRECTORY));
    while (entries.length < end.readUInt16LE(10)) {
      const nameEnd = 46 + rest.readUInt16LE(28);
      // Entries that share their bytes would have them unpacked over and over.
      unclaimed -= rest.readUInt32LE(20);
      if (unclaimed < 0) throw invalidArchive();
      // Some packers write the separator of their system.
      entries.push(entryOf(rest.toString('utf8', 46, nameEnd).replaceAll('\\', '/'), rest));
      rest = rest.subarray(nameEnd + rest.readUInt16LE(30) + rest.readUInt16LE(32));
    }
    return entries;
  } catch {
    // Whatever is no zip sends a read beyond the end.
    throw invalidArchive();
  }
}
