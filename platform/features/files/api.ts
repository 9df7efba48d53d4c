import type { Context } from 'hono';
import { getCookie } from 'hono/cookie';
import { HTTPException } from 'hono/http-exception';

import type { FileConfig, FileRecord } from '../../../src/protocol/files.ts';
import { isValidFileSize, mimeTypeOf } from '../../../src/shared/uploadRules.ts';
import type { ApiFamily } from '../../core/api.ts';
import { isRecord } from '../../core/isRecord.ts';
import { isModestJson } from '../../core/json.ts';
import { signedIn, tokenOf } from '../../core/request.ts';
import { createFileStore } from './fileStore.ts';
import { partsOf, textOf, type Part } from './multipart.ts';
import { requestedRange } from './range.ts';

/** Which files may be uploaded; sizes in megabytes. */
const UPLOAD_RULES: FileConfig = {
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

const MOST_PARTS = 50;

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

function parseMetadata(text: string): Record<string, unknown> {
  try {
    const metadata: unknown = isModestJson(Buffer.from(text)) && JSON.parse(text);
    if (isRecord(metadata)) return metadata;
  } catch {
    // Answered below, like any other text that isn't a record.
  }
  throw new HTTPException(400, { message: 'InvalidMetadata' });
}

export const files: ApiFamily = (route, platform) => {
  const fileStore = platform.service(createFileStore);

  route('GET /api/files/config', (c) => {
    signedIn(c, platform);
    return UPLOAD_RULES;
  });

  async function upload(c: Context) {
    const { _id: owner } = signedIn(c, platform);
    let record: FileRecord | undefined;
    let additional: Record<string, unknown> = {};
    try {
      let parts = 0;
      for await (const part of partsOf(c.req.raw)) {
        if (++parts > MOST_PARTS) throw new HTTPException(413, { message: 'TooLarge' });
        if (part.filename !== undefined && !record) {
          const { filename } = part;
          const type = part.type === UNKNOWN_TYPE ? '' : part.type;
          const contentType = mimeTypeOf({ name: filename, type }) ?? UNKNOWN_TYPE;
          const content = withinLimits(part, filename, contentType);
          record = await fileStore.save(content, { filename, contentType, metadata: { owner } });
        } else {
          const value = await textOf(part.content);
          if (part.name === 'additionalMetadata') additional = parseMetadata(value);
        }
      }
    } catch (error) {
      if (record) await fileStore.remove(record._id);
      throw error;
    }
    if (!record) throw new HTTPException(400, { message: 'MissingFile' });
    // A thumbnail goes with its file: one that was only named could be somebody else's.
    const metadata = { ...additional, thumbnail: undefined, ...record.metadata };
    return fileStore.update({ ...record, metadata });
  }

  async function download(c: Context, id: string) {
    // Pictures, players and the PDF viewer ask by address alone, which only a cookie goes along with.
    signedIn(c, platform, tokenOf(c) || getCookie(c, 'token'));
    const record = fileStore.get(id);
    if (!record) throw new HTTPException(404, { message: 'NotFound' });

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

  // Uploads have limits of their own, by the kind of file.
  route('POST /api/files', upload, { largestBody: Infinity });
  route('GET /api/files/:id', (c) => download(c, c.req.param('id')));
  route('GET /api/files/get/:id', (c) => download(c, c.req.param('id')));

  route('DELETE /api/files/:id', async (c) => {
    const user = signedIn(c, platform);
    const record = fileStore.get(c.req.param('id'));
    if (!record) throw new HTTPException(404, { message: 'NotFound' });
    const mayDelete = record.metadata?.owner === user._id || user.role === 'admin';
    if (!mayDelete) throw new HTTPException(403, { message: 'Forbidden' });
    await fileStore.remove(record._id);
  });
};
