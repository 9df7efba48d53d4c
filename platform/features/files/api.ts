import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';

import type { FileRecord } from '../../../src/protocol/files.ts';
import type { ApiFamily } from '../../core/api.ts';
import { isRecord } from '../../core/isRecord.ts';
import { isModestJson } from '../../core/json.ts';
import type { StoredUser } from '../../core/records.ts';
import { signedIn } from '../../core/request.ts';
import { createFileAccess } from './fileAccess.ts';
import { createFileStore } from './fileStore.ts';
import { partsOf, textOf } from './multipart.ts';
import { receiveFile, serveFile, signedInReader, UPLOAD_RULES } from './transfer.ts';

const MOST_PARTS = 50;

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
  const access = platform.service(createFileAccess);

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
          record = await receiveFile(part, owner, fileStore);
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

  function readable(id: string, user: StoredUser) {
    const record = fileStore.get(id);
    if (!record) throw new HTTPException(404, { message: 'NotFound' });
    if (!access.mayRead(id, user)) throw new HTTPException(403, { message: 'Forbidden' });
    return record;
  }

  const download = (c: Context, id: string) =>
    serveFile(c, readable(id, signedInReader(c, platform)), fileStore);

  // Uploads have limits of their own, by the kind of file.
  route('POST /api/files', upload, { largestBody: Infinity });
  route('GET /api/files/info/:id', (c) => readable(c.req.param('id'), signedIn(c, platform)));
  route('GET /api/files/:id', (c) => download(c, c.req.param('id')));
  route('GET /api/files/get/:id', (c) => download(c, c.req.param('id')));

  route('DELETE /api/files/:id', async (c) => {
    const user = signedIn(c, platform);
    const record = fileStore.get(c.req.param('id'));
    if (!record) throw new HTTPException(404, { message: 'NotFound' });
    const mayDelete = record.metadata?.owner === user._id || user.role === 'admin';
    if (!mayDelete || access.isKept(record._id, user)) throw new HTTPException(403, { message: 'Forbidden' });
    await fileStore.remove(record._id);
  });
};
