import type { Context } from 'hono';
import { getCookie } from 'hono/cookie';
import { HTTPException } from 'hono/http-exception';

import type { FileConfig, FileRecord, UploadRefusal } from '../../../src/protocol/files.ts';
import { isValidFileSize, mimeTypeOf, mimeTypesOf } from '../../../src/shared/rules/uploadRules.ts';
import type { Platform } from '../../core/platform.ts';
import { signedIn, tokenOf } from '../../core/request.ts';
import type { FileStore } from './fileStore.ts';
import type { Part } from './multipart.ts';
import { requestedRange } from './range.ts';

const ZIP_TYPES = ['application/zip', 'application/x-zip-compressed'];

/** Which files may be uploaded; sizes in megabytes. */
export const UPLOAD_RULES: FileConfig = {
  images: {
    mimeTypes: ['image/jpeg', 'image/jpg', 'image/png', 'image/gif', 'image/webp', 'image/svg+xml'],
    maxSize: 20,
  },
  videos: { mimeTypes: ['video/mp4', 'video/webm', 'video/quicktime'], maxSize: 200 },
  audios: { mimeTypes: ['audio/mpeg', 'audio/mp4', 'audio/ogg', 'audio/webm', 'audio/wav'], maxSize: 50 },
  // The first category of a type gives its limit: the archive of an instruction holds its videos.
  archives: { mimeTypes: ZIP_TYPES, maxSize: 200 },
  documents: {
    mimeTypes: [
      'application/pdf',
      'application/msword',
      'application/vnd.ms-excel',
      'application/vnd.ms-powerpoint',
      'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
      'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
      'application/vnd.openxmlformats-officedocument.presentationml.presentation',
      'application/vnd.oasis.opendocument.text',
      'application/vnd.oasis.opendocument.spreadsheet',
      'application/vnd.oasis.opendocument.presentation',
      'text/plain',
      'text/csv',
      ...ZIP_TYPES,
    ],
    maxSize: 50,
  },
  models: {
    mimeTypes: ['application/STEP', 'model/step', 'model/gltf-binary'],
    maxSize: 200,
  },
  maxFileSize: 200,
};

export const CATEGORIES = ['images', 'videos', 'audios', 'documents', 'models'];

export const categoryOf = (type: string, among = CATEGORIES) =>
  among.find((category) => mimeTypesOf(UPLOAD_RULES, category)?.includes(type));

const refusal = (status: 400 | 413 | 415 | 422, code: UploadRefusal) =>
  new HTTPException(status, { res: new Response(code, { status }) });

const UNKNOWN_TYPE = 'application/octet-stream';

/** An uploaded file may be a web page: opened by itself it runs no script and reaches nothing of the platform. */
const CONTENT_POLICY = "default-src 'none'; img-src data:; style-src 'unsafe-inline'; sandbox";

/** Ends the upload as soon as it grows too large. */
export async function* withinLimits({ content }: Part, name: string, type: string) {
  let size = 0;
  for await (const piece of content) {
    size += piece.length;
    if (!isValidFileSize(UPLOAD_RULES, { name, type, size })) throw refusal(413, 'FILE_SIZE_EXCEEDED');
    yield piece;
  }
  if (size === 0) throw refusal(400, 'FILE_SIZE_EXCEEDED');
}

/** Stores a form's file by the upload rules; where categories are named, only a file of one of them. */
export async function receiveFile(
  part: Part,
  owner: string,
  fileStore: FileStore,
  categories?: string[],
): Promise<FileRecord> {
  const { filename = '' } = part;
  const type = part.type === UNKNOWN_TYPE ? '' : part.type;
  const contentType = mimeTypeOf({ name: filename, type }) ?? UNKNOWN_TYPE;
  if (categories && !categoryOf(contentType, categories)) throw refusal(415, 'INVALID_FILE_TYPE');
  // Plays the virus scanner.
  if (filename.toLowerCase().startsWith('infected')) throw refusal(422, 'FILE_IS_INFECTED');
  const content = withinLimits(part, filename, contentType);
  return fileStore.save(content, { filename, contentType, metadata: { owner } });
}

/** Pictures, players and the PDF viewer ask by address alone, which only a cookie goes along with. */
export const signedInReader = (c: Context, platform: Pick<Platform, 'signIns'>) =>
  signedIn(c, platform, tokenOf(c) || getCookie(c, 'token'));

/** Answers with a file, or with the part of it that was asked for. */
export async function serveFile(c: Context, record: FileRecord, fileStore: FileStore) {
  c.header('Content-Security-Policy', CONTENT_POLICY);
  // A file never changes, but people who ask for it again must still be signed in.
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
