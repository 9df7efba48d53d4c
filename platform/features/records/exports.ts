import { buffer } from 'node:stream/consumers';

import type { Context } from 'hono';
import sharp from 'sharp';

import { MOST_CALLS_IN_A_PDF } from '../../../src/protocol/callRecords.ts';
import type { FileRecord } from '../../../src/protocol/files.ts';
import { parseAnswer } from '../../../src/shared/requests/answers.ts';
import type { ApiFamily } from '../../core/api.ts';
import { csvOf } from '../../core/documents/csv.ts';
import { sendDocument } from '../../core/documents/download.ts';
import { labelsIn, type Labels } from '../../core/documents/labels.ts';
import { pdfOf } from '../../core/documents/pdf.ts';
import type { PdfBlock } from '../../core/documents/pdfBlocks.ts';
import { createQueue } from '../../core/limits/queue.ts';
import type { StoredUser } from '../../core/records.ts';
import { refuse } from '../../core/request.ts';
import { hasShape } from '../../core/shape.ts';
import { createFileStore } from '../files/fileStore.ts';
import { createFileLists } from '../files/lists.ts';
import { isPhoto } from '../files/thumbnail.ts';
import { signedInReader } from '../files/transfer.ts';
import { createCallRecords } from './callRecords.ts';
import { csvRowsOf, pdfBlocksOf, titleOf, type Report } from './reports.ts';
import type { CallRecord } from './table.ts';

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

  /** A photo's thumbnail is large enough for half a page. Drawings are left out, as one might take minutes. */
  async function printable({ metadata }: FileRecord): Promise<Buffer[]> {
    const small = fileStore.get(metadata?.thumbnail ?? '');
    if (!small) return [];
    const content = await buffer(fileStore.open(small));
    return isPhoto(content) ? [await sharp(content).flatten({ background: '#fff' }).jpeg().toBuffer()] : [];
  }

  async function makePdf(caller: string, name: string, calls: CallRecord[], labels: Labels) {
    const nothing = [{ heading: name }, { text: labels.t['dialog.callhistory.text.noCall'] }];
    const blocks: PdfBlock[] = calls.length > 0 ? [] : nothing;
    for (const record of calls) {
      const all = lists.ofCall(record._id, 'images');
      const pictures: Buffer[] = [];
      for (const file of all.slice(0, MOST_PICTURES_OF_A_CALL)) {
        pictures.push(...(await printable(file).catch(() => [])));
      }
      if (blocks.length > 0) blocks.push('new page');
      blocks.push(...pdfBlocksOf(reportOf(record), pictures, all.length, labels));
    }
    return pdfOf(caller, name, blocks, labels.layout);
  }

  /** The document of one call is named after it, that of a list after the page. */
  const nameOf = (labels: Labels, call?: CallRecord) =>
    call ? titleOf(call, labels) : labels.t['feature.title.call_history'];

  async function sendPdf(c: Context, user: StoredUser, calls: CallRecord[], only?: CallRecord) {
    const labels = labelsIn(user.language);
    const name = nameOf(labels, only);
    return sendDocument(c, name, 'pdf', await inTurn(user._id, () => makePdf(user._id, name, calls, labels)));
  }

  function sendCsv(c: Context, user: StoredUser, calls: CallRecord[], only?: CallRecord) {
    const labels = labelsIn(user.language);
    return sendDocument(c, nameOf(labels, only), 'csv', csvOf(csvRowsOf(calls.map(reportOf), labels)));
  }

  route('GET /api/callControl/export/csv', COSTLY, (c, { query }) => {
    const user = signedInReader(c, platform);
    return sendCsv(c, user, callRecords.search(query, user));
  });

  route('GET /api/callControl/export/pdf', COSTLY, (c, { query }) => {
    const user = signedInReader(c, platform);
    const ids = parseAnswer(query.calls ?? '');
    if (!hasShape(ids, ['text']) || ids.length > MOST_CALLS_IN_A_PDF) {
      refuse('InvalidQuery');
    }
    const calls = [...new Set(ids)].flatMap((callID) => callRecords.seenBy(callID, user) ?? []);
    return sendPdf(c, user, calls);
  });

  route('GET /api/callControl/:callID/export/csv', (c) => {
    const user = signedInReader(c, platform);
    const record = callRecords.require(c.req.param('callID'), user);
    return sendCsv(c, user, [record], record);
  });

  route('GET /api/callControl/:callID/export/pdf', COSTLY, (c) => {
    const user = signedInReader(c, platform);
    const record = callRecords.require(c.req.param('callID'), user);
    return sendPdf(c, user, [record], record);
  });
};
