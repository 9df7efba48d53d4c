import { randomUUID } from 'node:crypto';

import type { StoredReport } from '../../../src/protocol/problemReports.ts';
import type { ApiFamily } from '../../core/api.ts';
import type { Records } from '../../core/records.ts';
import { administrator } from '../../core/request.ts';

/** They are kept as they came, for people to read. */
export const openReports = (records: Records) => records.table<StoredReport>('problemReports');

/** Anybody may report a problem, also who can't sign in: only so many are kept. */
const MOST_REPORTS = 50;

export const problemReports: ApiFamily = (route, platform) => {
  const reports = openReports(platform.records);

  route(
    'POST /api/problemreports',
    async (_, sent) => {
      const report = await sent.body({ user: 'text', comments: 'text', jsLog: ['text'] });
      reports.save({ ...report, _id: randomUUID(), date: new Date().toISOString() });
      reports.keepLatest(MOST_REPORTS);
    },
    { work: 50 },
  );

  route('GET /api/problemreports', (c) => {
    administrator(c, platform);
    return reports.all().toReversed();
  });

  route('DELETE /api/problemreports/:id', (c) => {
    administrator(c, platform);
    reports.remove(c.req.param('id'));
  });
};
