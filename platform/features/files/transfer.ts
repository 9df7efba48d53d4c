import type { Context } from 'hono';
import { getCookie } from 'hono/cookie';
import { HTTPException } from 'hono/http-exception';

import type { FileConfig, FileRecord } from '../../../src/protocol/files.ts';
import { isValidFileSize, mimeTypeOf } from '../../../src/shared/uploadRules.ts';
import type { Platform } from '../../core/platform.ts';
import { signedIn, tokenOf } from '../../core/request.ts';
import type { FileStore } from './fileStore.ts';
import type { Part } from './multipart.ts';
import { requestedRange } from './range.ts';

/** Which files may be uploaded; sizes in megabytes. */
export const UPLOAD_RULES: FileConfig = {
  images: {
    mimeTypes: ['image/jpeg', 'image/jpg', 'image/png', 'image/gif', 'image/webp', 'image/svg+xml'],
    maxSize: 20,
  },
  videos: { mimeTypes: ['video/mp4', 'video/webm', 'video/quicktime'], maxSize: 200 },
  audios: { mimeTypes: ['audio/mpeg', 'audio/mp4', 'audio/ogg', 'audio/webm', 'audio/wav'], maxSize: 50 },
  documents: { mimeTypes: ['application/pdf'], maxSize: 50 },
  models: { mimeTypes: ['application/STEP', 'model/gltf-binary'], maxSize: 200 },
  maxFileSize: 200,
};

const UNKNOWN_TYPE = 'application/octet-stream';

/** A file is somebody's, and may be a page: opened by itself it runs no script and reaches nothing of the platform. */
const CONTENT_POLICY = "default-src 'none'; img-src data:; style-src 'unsafe-inline'; sandbox";

/** Ends the upload as soon as it grows too large. */
async function* withinLimits({ content }: Part, name: string, type: string) {
  let size = 0;
  for await (const piece of content) {
    size += piece.length;
    if (!isValidFileSize(UPLOAD_RULES, { name, type, size })) {
      throw new HTTPException(413, { message: 'FileTooLarge' });
    }
    yield piece;
  }
  if (size === 0) throw new HTTPException(400, { message: 'EmptyFile' });
}

/** Stores a form's file by the upload rules. */
export function receiveFile(part: Part, owner: string, fileStore: FileStore): Promise<FileRecord> {
  const { filename = '' } = part;
  const type = part.type === UNKNOWN_TYPE ? '' : part.type;
  const contentType = mimeTypeOf({ name: filename, type }) ?? UNKNOWN_TYPE;
  const content = withinLimits(part, filename, contentType);
  return fileStore.save(content, { filename, contentType, metadata: { owner } });
}

/** Pictures, players and the PDF viewer ask by address alone, which only a cookie goes along with. */
export const signedInReader = (c: Context, platform: Pick<Platform, 'signIns'>) =>
  signedIn(c, platform, tokenOf(c) || getCookie(c, 'token'));

/** Answers with a file, or with the part of it that was asked for. */
export async function serveFile(c: Context, record: FileRecord, fileStore: FileStore) {
  c.header('Content-Security-Policy', CONTENT_POLICY);
  // A file never changes, but whoever asks for it again has to be signed in still.
  c.header('Cache-Control', 'private, no-cache');
  c.header('ETag', `"${record._id}"`);
  if (c.req.header('If-None-Match')?.includes(record._id)) return c.body(null, 304);

  const size = await fileStore.size(record);
  const range = requestedRange(c.req.header('Range'), size);
  c.header('Content-Type', record.contentType);
  c.header('Accept-Ranges', 'bytes');
  if (range === 'outside') {
    c.header('Content-Range', `bytes */${size}`);
    return c.body(null, 416);
  }
  const { start, end } = range ?? { start: 0, end: size - 1 };
  c.header('Content-Length', String(end - start + 1));
  if (range) c.header('Content-Range', `bytes ${start}-${end}/${size}`);
  return c.body(fileStore.read(record, { start, end }), range ? 206 : 200);
}
