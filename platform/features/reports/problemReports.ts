import { randomUUID } from 'node:crypto';

import type { Unchecked } from '../../../src/protocol/contract.ts';
import type { ProblemReport } from '../../../src/protocol/problemReports.ts';
import type { ApiFamily } from '../../core/api.ts';

/** It is kept as it came, for people to read. */
type StoredReport = Unchecked<ProblemReport> & { _id: string; date: string };

/** Anybody may report a problem, also who can't sign in: only so many are kept. */
const MOST_REPORTS = 50;

export const problemReports: ApiFamily = (route, { records }) => {
  const reports = records.table<StoredReport>('problemReports');

  route(
    'POST /api/problemreports',
    async (_, sent) => {
      const report = await sent.body({ user: 'text', comments: 'text', jsLog: ['text'] });
      reports.save({ ...report, _id: randomUUID(), date: new Date().toISOString() });
      reports.keepLatest(MOST_REPORTS);
    },
    { work: 50 },
  );
};
