import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';

import type { FileRecord } from '../../../src/protocol/files.ts';
import { isRecord } from '../../../src/shared/checks/isRecord.ts';
import { isModestJson } from '../../core/json.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { notFound, refuse, signedIn } from '../../core/request.ts';
import { createFileAccess } from './fileAccess.ts';
import { createFileStore } from './fileStore.ts';
import { partsOf, readText } from './multipart.ts';
import { CATEGORIES, receiveFile } from './transfer.ts';

const MOST_PARTS = 50;
const LONGEST_NAME = 255;

/** Rights and deletions hang on these, so no sender sets them. */
const OWN_METADATA = ['owner', 'thumbnail', 'baseFile', 'callID', 'sharedWith', 'original', 'sendFile'];

/** Is told of every stored upload. For one that it takes, it returns the record as it has changed it. */
type Taker = (file: FileRecord, user: StoredUser) => FileRecord | undefined | Promise<FileRecord | undefined>;

function parseMetadata(text = '{}'): Record<string, unknown> {
  try {
    const metadata: unknown = isModestJson(Buffer.from(text)) && JSON.parse(text);
    if (isRecord(metadata)) {
      return Object.fromEntries(Object.entries(metadata).filter(([name]) => !OWN_METADATA.includes(name)));
    }
  } catch {
    // Answered below, like any other text that isn't a record.
  }
  refuse('InvalidMetadata');
}

/** Takes in the forms that carry one file. */
export function createUploads({ signIns, service }: Pick<Platform, 'signIns' | 'service'>) {
  const fileStore = service(createFileStore);
  const access = service(createFileAccess);
  const takers: Taker[] = [];

  function describe(record: FileRecord, fields: Map<string, string>, user: StoredUser): FileRecord {
    const callID = fields.get('callID');
    if (callID && !access.seesCall(callID, user)) throw notFound();
    return {
      ...record,
      filename: (fields.get('fileName') || record.filename).slice(-LONGEST_NAME),
      metadata: {
        ...parseMetadata(fields.get('additionalMetadata')),
        ...record.metadata,
        ...(callID && { callID }),
        ...(fields.get('sendFile') === 'true' && { sendFile: true }),
      },
    };
  }

  return {
    takeOver: (taker: Taker) => void takers.push(taker),
    /** Stores the request's file if it is of one of the categories. Nothing stays of one that is refused. */
    async receive(c: Context, categories = CATEGORIES): Promise<FileRecord> {
      const { _id: owner } = signedIn(c, { signIns });
      const fields = new Map<string, string>();
      let record: FileRecord | undefined;
      try {
        let parts = 0;
        for await (const part of partsOf(c.req.raw)) {
          if (++parts > MOST_PARTS) throw new HTTPException(413, { message: 'TooLarge' });
          if (part.filename === undefined || record) fields.set(part.name, await readText(part.content));
          else record = await receiveFile(part, owner, fileStore, categories);
        }
        if (!record) refuse('MissingFile');
        // A long upload may outlast the sign-in.
        const user = signedIn(c, { signIns });
        record = fileStore.update(describe(record, fields, user));
        for (const take of takers) record = (await take(record, user)) ?? record;
        return record;
      } catch (error) {
        if (record) await fileStore.remove(record._id);
        throw error;
      }
    },
  };
}
