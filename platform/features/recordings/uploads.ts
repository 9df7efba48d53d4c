import { createReadStream, mkdirSync } from 'node:fs';
import { open, rm } from 'node:fs/promises';
import { join } from 'node:path';

import { HTTPException } from 'hono/http-exception';

import { HEAD_LENGTH, headWithDuration } from '../../../src/shared/webmDuration.ts';
import { digest } from '../../core/people/secrets.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { conflict, refuse } from '../../core/request.ts';
import { createFileStore } from '../files/fileStore.ts';
import { createCallRecords } from '../records/callRecords.ts';

/** Its `_id` is a digest of the user's and the recording's ids, and the name of the file that holds its chunks. */
interface Upload {
  _id: string;
  user: string;
  chunks: number;
  bytes: number;
  /** It has become a video, and takes no more. */
  isClosed?: boolean;
  /** The video's file. */
  file?: string;
}

export interface Description {
  name: string;
  callID: string;
  /** In milliseconds. */
  length: number;
}

const LARGEST_RECORDING = 4 * 1024 ** 3;
const MOST_UNFINISHED = 100;

async function* withDuration(path: string, bytes: number, length: number): AsyncGenerator<Buffer> {
  let isFirst = true;
  for await (const piece of createReadStream(path, { end: bytes - 1, highWaterMark: 64 * HEAD_LENGTH })) {
    yield isFirst ? Buffer.from(headWithDuration(piece, length)) : piece;
    isFirst = false;
  }
}

/** Recordings that arrive chunk by chunk, also across a restart. */
export function createRecordingUploads({ records, presence, service }: Platform) {
  const callRecords = service(createCallRecords);
  const fileStore = service(createFileStore);
  const uploads = records.table<Upload>('recordingUploads', 'user');
  const folder = join(records.folder, 'recordings');
  mkdirSync(folder, { recursive: true });
  const busy = new Set<string>();

  function find({ _id: user }: StoredUser, recording: string): Upload {
    const _id = digest(JSON.stringify([user, recording]));
    const known = uploads.get(_id);
    // If the video was deleted since, the person's own copy may be the last one.
    const isLost = known?.file !== undefined && !fileStore.get(known.file);
    return known && !isLost ? known : { _id, user, chunks: 0, bytes: 0 };
  }

  /** One step at a time, and only the one that is due. */
  async function step(upload: Upload, index: number, work: (path: string) => Promise<void>) {
    if (index !== upload.chunks || busy.has(upload._id)) throw conflict('OutOfOrder');
    busy.add(upload._id);
    await work(join(folder, upload._id)).finally(() => busy.delete(upload._id));
  }

  return {
    received: (user: StoredUser, recording: string) => find(user, recording).chunks,

    append(user: StoredUser, recording: string, index: number, chunk: Uint8Array) {
      const upload = find(user, recording);
      if (upload.isClosed) throw conflict('AlreadyClosed');
      const unfinished = () => uploads.where('user', user._id).filter(({ isClosed }) => !isClosed).length;
      if (
        upload.bytes + chunk.length > LARGEST_RECORDING ||
        (index === 0 && unfinished() >= MOST_UNFINISHED)
      ) {
        throw new HTTPException(413, { message: 'TooLarge' });
      }
      return step(upload, index, async (path) => {
        const file = await open(path, 'a');
        try {
          // A kill may have left the half of a chunk behind.
          await file.truncate(upload.bytes);
          await file.appendFile(chunk);
        } finally {
          await file.close();
        }
        uploads.save({ ...upload, chunks: index + 1, bytes: upload.bytes + chunk.length });
      });
    },

    /** Makes the video, once. Where the user sees no such call, it is theirs alone. */
    close(user: StoredUser, recording: string, index: number, { name, callID, length }: Description) {
      const upload = find(user, recording);
      return step(upload, index, async (path) => {
        if (upload.isClosed) return;
        if (upload.bytes === 0) refuse('EmptyFile');
        const { _id: file } = await fileStore.save(withDuration(path, upload.bytes, length), {
          filename: name,
          contentType: /\.(mp4|mov)$/i.test(name) ? 'video/mp4' : 'video/webm',
          metadata: { owner: user._id, callID: callRecords.seenBy(callID, user)?._id },
        });
        uploads.save({ ...upload, isClosed: true, file });
        await rm(path, { force: true });
        presence.send(user.email, 'recording:file:processed', { file: name });
      });
    },
  };
}
