import type { ProtocolUser } from '../../../src/protocol/training.ts';
import type { ApiFamily } from '../../core/api.ts';
import { demand } from '../../core/checks.ts';
import { csvOf } from '../../core/documents/csv.ts';
import { sendDocument } from '../../core/documents/download.ts';
import { labelsIn } from '../../core/documents/labels.ts';
import { pdfOf } from '../../core/documents/pdf.ts';
import { fieldsOf, textOf } from '../../core/fieldsOf.ts';
import { createQueue } from '../../core/limits/queue.ts';
import { entitled, found } from '../../core/request.ts';
import { createCourses } from './courses.ts';
import { createProgress } from './progress.ts';

const MOST_WAITING = 5;
/** A protocol of some ten thousand rows. */
const LARGEST_PROTOCOL = 4 * 1024 * 1024;

const COSTLY = { largestBody: LARGEST_PROTOCOL, work: 100 };

const nameOf = (file?: string | null) => (file ?? '').replace(/\.(pdf|csv)$/i, '') || 'trainings-protocol';

/** By its longest text, so that no e-mail address breaks where there is room beside it. */
const widthOf = (rows: string[][], column: number) =>
  rows.reduce((width, row) => Math.max(width, Math.min(row[column]?.length ?? 0, 40)), 8);

const cellOf = (value: unknown) => (typeof value === 'number' ? value : textOf(value));

export const protocolApi: ApiFamily = (route, platform) => {
  const courses = platform.service(createCourses);
  const progress = platform.service(createProgress);
  const inTurn = createQueue(MOST_WAITING);

  route('GET /api/training/courseProtocol/:id', (c) => {
    entitled(c, platform, 'TRAINING_CARE');
    const course = found(courses.get(c.req.param('id')));
    return courses.traineesOf(course).map(({ _id, name, email }): ProtocolUser => {
      const entry = progress.get(course._id, _id);
      const training = entry && { progressDate: entry.started, progressState: entry.state };
      return { id: _id, name, email, training };
    });
  });

  route('GET /api/training/userTrainings/:id', (c) => {
    entitled(c, platform, 'TRAINING_CARE');
    const list = new Map(courses.list(courses.all()).map((course) => [course._id, course]));
    return progress.ofUser(c.req.param('id')).map(({ _id, course, achieved, started, state }) => {
      const known = list.get(course);
      return {
        _id,
        trainingRef: known ? { ...known, creator: courses.get(course)?.creator } : null,
        trainingTitle: achieved?.title ?? known?.title ?? {},
        progressDate: started,
        progressState: state,
      };
    });
  });

  route(
    'POST /api/training/export/protocol/CSV',
    { who: (c) => entitled(c, platform, 'TRAINING_CARE'), body: { data: [{}], fileName: 'text' }, ...COSTLY },
    (c, { body: { data, fileName } }) => {
      const rows = data ?? [];
      const columns = [...new Set(rows.flatMap(Object.keys))];
      const cells = rows.map((row) => columns.map((column) => cellOf(fieldsOf(row)[column])));
      return sendDocument(c, nameOf(fileName), 'csv', csvOf([columns, ...cells]));
    },
  );

  route(
    'POST /api/training/export/protocol/PDF',
    {
      who: (c) => entitled(c, platform, 'TRAINING_CARE'),
      body: {
        title: 'text',
        additionalInfo: [{ key: 'text', value: 'text', showKey: 'flag' }],
        header: [{ label: 'text' }],
        rows: [['anything']],
        fileName: 'text',
      },
      ...COSTLY,
    },
    async (c, { user, body }) => {
      const { title, additionalInfo, header, rows, fileName } = body;
      demand(header?.length);
      const heading = title ?? '';
      const lines = (additionalInfo ?? []).map(({ key, value, showKey }): [string, string] => [
        showKey ? (key ?? '') : '',
        value ?? '',
      ]);
      const head = header.map(({ label }) => label ?? '');
      const cells = (rows ?? []).map((row) => row.map((cell) => String(cellOf(cell))));
      const table = { head, widths: head.map((_, column) => widthOf([head, ...cells], column)), rows: cells };
      const blocks = [{ heading }, { lines }, { table }];
      const document = await inTurn(user._id, () =>
        pdfOf(user._id, heading, blocks, labelsIn(user.language).layout),
      );
      return sendDocument(c, nameOf(fileName), 'pdf', document);
    },
  );
};
