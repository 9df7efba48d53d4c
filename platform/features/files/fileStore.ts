import { randomBytes } from 'node:crypto';
import { createReadStream, mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable } from 'node:stream';

import type { FileRecord } from '../../../src/protocol/files.ts';
import type { Platform } from '../../core/platform.ts';
import type { Records } from '../../core/records.ts';
import { thumbnailOf } from './thumbnail.ts';

type Content = Buffer | AsyncIterable<Buffer>;
type Details = Pick<FileRecord, 'filename' | 'contentType' | 'metadata'>;

export type FileStore = ReturnType<typeof createFileStore>;

/** Clients know a thumbnail by this word in its name. */
export const thumbnailName = ({ _id }: Pick<FileRecord, '_id'>) => `thumb_${_id}`;

function openFiles(records: Records) {
  const folder = join(records.folder, 'files');
  mkdirSync(folder, { recursive: true });
  return {
    files: records.table<FileRecord>('files', 'metadata.callID', 'metadata.owner'),
    pathOf: (id: string) => join(folder, id),
  };
}

/** Adds a file for the demo's steps, which cannot wait. */
export function addDemoFile(records: Records, record: FileRecord, content: string | Buffer): FileRecord {
  const { files, pathOf } = openFiles(records);
  writeFileSync(pathOf(record._id), content);
  return files.save({ uploadDate: new Date().toISOString(), ...record });
}

/** For the demo's steps: adds to what is known of a file, if it is there. */
export function amendFile(records: Records, id: string, more: FileRecord['metadata']): void {
  const { files } = openFiles(records);
  const file = files.get(id);
  if (file) files.save({ ...file, metadata: { ...file.metadata, ...more } });
}

/** Thumbnails of older data folders don't name their files, and would pass for photos. */
export function linkThumbnails(records: Records): void {
  for (const { _id, metadata: { thumbnail } = {} } of openFiles(records).files.all()) {
    if (thumbnail && thumbnail !== _id) amendFile(records, thumbnail, { baseFile: _id });
  }
}

/** What people upload: the content in a folder, the rest among the records. */
export function createFileStore({ records }: Pick<Platform, 'records'>) {
  const { files, pathOf } = openFiles(records);
  const followers: ((file: FileRecord) => void | Promise<void>)[] = [];
  const shareFollowers: ((file: FileRecord, before: FileRecord) => void)[] = [];

  // A kill may have left contents whose record was never written.
  for (const name of readdirSync(pathOf(''))) if (!files.get(name)) rmSync(pathOf(name), { force: true });

  async function write(content: Content, details: Details): Promise<FileRecord> {
    const _id = randomBytes(12).toString('hex');
    try {
      await writeFile(pathOf(_id), content);
      return files.save({ _id, uploadDate: new Date().toISOString(), ...details });
    } catch (error) {
      await rm(pathOf(_id), { force: true });
      throw error;
    }
  }

  async function makeThumbnail({ _id, contentType, metadata }: FileRecord): Promise<string | undefined> {
    if (!contentType.startsWith('image/')) return undefined;
    // A drawing is its own thumbnail, sharp in every size.
    if (contentType === 'image/svg+xml') return _id;
    const picture = await thumbnailOf(pathOf(_id), metadata?.owner ?? '');
    if (!picture) return undefined;
    const details = { filename: `${thumbnailName({ _id })}.webp`, contentType: 'image/webp' };
    return (await write(picture, { ...details, metadata: { owner: metadata?.owner, baseFile: _id } }))._id;
  }

  async function remove(id: string): Promise<void> {
    const record = files.get(id);
    if (!record) return;
    files.remove(id);
    await rm(pathOf(id), { force: true });
    if (record.metadata?.thumbnail) await remove(record.metadata.thumbnail);
    for (const tell of followers) await tell(record);
  }

  return {
    get: (id: string) => files.get(id),
    all: () => files.all(),
    ofCall: (callID: string) => files.where('metadata.callID', callID),
    ofOwner: (user: string) => files.where('metadata.owner', user),
    hasCall: (callID: string) => files.count('metadata.callID', callID) > 0,
    /** The file that a thumbnail shows; any other is its own. */
    baseOf: (record: FileRecord) => files.get(record.metadata?.baseFile ?? '') ?? record,
    update(record: FileRecord) {
      const before = files.get(record._id) ?? record;
      files.save(record);
      if (String(before.metadata?.sharedWith) !== String(record.metadata?.sharedWith)) {
        for (const tell of shareFollowers) tell(record, before);
      }
      return record;
    },
    open: ({ _id }: FileRecord) => createReadStream(pathOf(_id)),
    size: async ({ _id }: FileRecord) => (await stat(pathOf(_id))).size,
    /** The content between two places, both included. */
    read({ _id }: FileRecord, range: { start: number; end: number }) {
      const content = createReadStream(pathOf(_id), { ...range, highWaterMark: 256 * 1024 });
      return Readable.toWeb(content) as ReadableStream<Uint8Array>;
    },
    async save(content: Content, details: Details): Promise<FileRecord> {
      const record = await write(content, details);
      const thumbnail = await makeThumbnail(record);
      return thumbnail ? files.save({ ...record, metadata: { ...record.metadata, thumbnail } }) : record;
    },
    remove,
    /** Tells a feature that keeps more of a file than its content. */
    onRemoved: (tell: (typeof followers)[number]) => void followers.push(tell),
    onShared: (tell: (typeof shareFollowers)[number]) => void shareFollowers.push(tell),
  };
}
