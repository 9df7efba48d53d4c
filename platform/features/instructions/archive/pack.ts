import { Readable } from 'node:stream';

import { Zip, ZipPassThrough } from 'fflate';

import type { FileRecord } from '../../../../src/protocol/files.ts';
import { filesOf } from '../../../../src/shared/rules/instructionFiles.ts';
import type { FileStore } from '../../files/fileStore.ts';
import { isInstructionFile } from '../instructions.ts';
import type { InstructionContent } from '../table.ts';
import { folderOf, RECORD_ENTRY, withFiles } from './layout.ts';

type Entry = [name: string, content: Iterable<Uint8Array> | AsyncIterable<Uint8Array>];

/**
 * The path of a file in the archive. Characters that would make a path of the file's name are replaced, for people who
 * unpack it by hand.
 */
const entryOf = ({ _id, filename }: FileRecord) =>
  folderOf(_id) + (filename.replace(/^\.+|[^\p{L}\p{M}\p{N} ._-]+/gu, '_') || 'file');

/** Pictures and videos are packed already, so nothing is compressed. */
async function* zipped(entries: AsyncIterable<Entry>) {
  const ready: Uint8Array[] = [];
  const zip = new Zip((error, piece) => {
    if (error) throw error;
    ready.push(piece);
  });
  for await (const [name, content] of entries) {
    const entry = new ZipPassThrough(name);
    zip.add(entry);
    for await (const piece of content) {
      entry.push(piece);
      yield* ready.splice(0);
    }
    entry.push(new Uint8Array(), true);
  }
  zip.end();
  yield* ready;
}

/** The archive of an instruction, read from the disk as fast as it is fetched. It names no person and no product. */
export function pack(instruction: InstructionContent, fileStore: FileStore): ReadableStream {
  const { avatar, title, description, steps, voiceControl, locales, localesInEdit, finalized } = instruction;
  const ids = new Set(filesOf(instruction).map(({ id }) => id));
  const files = [...ids].flatMap((id) => fileStore.get(id) ?? []).filter(isInstructionFile);
  const contentTypes = Object.fromEntries(files.map(({ _id, contentType }) => [_id, contentType]));
  const record = withFiles(
    { avatar, title, description, steps, voiceControl, locales, localesInEdit, finalized },
    (file) => (Object.hasOwn(contentTypes, file.id) ? file : undefined),
  );

  async function* entries(): AsyncGenerator<Entry> {
    yield [RECORD_ENTRY, [Buffer.from(JSON.stringify({ ...record, contentTypes }, null, 1))]];
    for (const file of files) {
      yield [entryOf(file), fileStore.open(file)];
    }
  }
  return Readable.toWeb(Readable.from(zipped(entries()), { objectMode: false })) as ReadableStream;
}
