import { buffer } from 'node:stream/consumers';

import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';
import sharp from 'sharp';

import { MOST_CALLS_IN_A_PDF } from '../../../src/protocol/callRecords.ts';
import type { FileRecord } from '../../../src/protocol/files.ts';
import { parseAnswer } from '../../../src/shared/parseAnswer.ts';
import type { ApiFamily } from '../../core/api.ts';
import { csvOf } from '../../core/documents/csv.ts';
import { sendDocument } from '../../core/documents/download.ts';
import { pdfOf } from '../../core/documents/pdf.ts';
import type { PdfBlock } from '../../core/documents/pdfBlocks.ts';
import { createQueue } from '../../core/queue.ts';
import type { StoredUser } from '../../core/records.ts';
import { hasShape } from '../../core/shape.ts';
import { createFileStore } from '../files/fileStore.ts';
import { createFileLists } from '../files/lists.ts';
import { isPhoto } from '../files/thumbnail.ts';
import { signedInReader } from '../files/transfer.ts';
import { createCallRecords } from './callRecords.ts';
import { csvRowsOf, pdfBlocksOf, titleOf, type Report } from './reports.ts';
import type { CallRecord } from './table.ts';

const LIST_NAME = 'Call history';
const MOST_PICTURES_OF_A_CALL = 60;
const MOST_WAITING = 5;
const COSTLY = { work: 50 };

export const callExports: ApiFamily = (route, platform) => {
  const callRecords = platform.service(createCallRecords);
  const fileStore = platform.service(createFileStore);
  const lists = platform.service(createFileLists);
  const inTurn = createQueue(MOST_WAITING);

  const reportOf = (record: CallRecord): Report => ({
    record,
    teams: record.team.flatMap((id) => platform.records.teams.get(id)?.name ?? []),
    chat: callRecords.chatOf(record._id),
  });

  /** Its thumbnail is large enough for half a page. A drawing has none, and might take minutes. */
  async function printable({ metadata }: FileRecord): Promise<Buffer[]> {
    const small = fileStore.get(metadata?.thumbnail ?? '');
    if (!small) return [];
    const content = await buffer(fileStore.open(small));
    return isPhoto(content) ? [await sharp(content).flatten({ background: '#fff' }).jpeg().toBuffer()] : [];
  }

  async function makePdf(name: string, calls: CallRecord[]) {
    const blocks: PdfBlock[] = calls.length > 0 ? [] : [{ heading: name }, { text: 'No call was chosen.' }];
    for (const record of calls) {
      const all = lists.ofCall(record._id, 'images');
      const pictures: Buffer[] = [];
      for (const file of all.slice(0, MOST_PICTURES_OF_A_CALL)) {
        pictures.push(...(await printable(file).catch(() => [])));
      }
      if (blocks.length > 0) blocks.push('new page');
      blocks.push(...pdfBlocksOf(reportOf(record), pictures, all.length));
    }
    return pdfOf(name, blocks);
  }

  const sendPdf = async (c: Context, user: StoredUser, name: string, calls: CallRecord[]) =>
    sendDocument(c, name, 'pdf', await inTurn(user._id, () => makePdf(name, calls)));

  const sendCsv = (c: Context, name: string, calls: CallRecord[]) =>
    sendDocument(c, name, 'csv', csvOf(csvRowsOf(calls.map(reportOf))));

  route(
    'GET /api/callControl/export/csv',
    (c, { query }) => sendCsv(c, LIST_NAME, callRecords.search(query, signedInReader(c, platform))),
    COSTLY,
  );

  route(
    'GET /api/callControl/export/pdf',
    (c, { query }) => {
      const user = signedInReader(c, platform);
      const ids = parseAnswer(query.calls ?? '');
      if (!hasShape(ids, ['text']) || ids.length > MOST_CALLS_IN_A_PDF) {
        throw new HTTPException(400, { message: 'InvalidQuery' });
      }
      const calls = [...new Set(ids)].flatMap((callID) => callRecords.seenBy(callID, user) ?? []);
      return sendPdf(c, user, LIST_NAME, calls);
    },
    COSTLY,
  );

  route('GET /api/callControl/:callID/export/csv', (c) => {
    const record = callRecords.require(c.req.param('callID'), signedInReader(c, platform));
    return sendCsv(c, titleOf(record), [record]);
  });

  route(
    'GET /api/callControl/:callID/export/pdf',
    (c) => {
      const user = signedInReader(c, platform);
      const record = callRecords.require(c.req.param('callID'), user);
      return sendPdf(c, user, titleOf(record), [record]);
    },
    COSTLY,
  );
};
