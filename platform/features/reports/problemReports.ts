import { randomUUID } from 'node:crypto';

import type { ProblemReport } from '../../../src/protocol/problemReports.ts';
import type { ApiFamily } from '../../core/api.ts';
import { bodyOf } from '../../core/request.ts';

/** Anybody may report a problem, also who can't sign in: only so many are kept. */
const MOST_REPORTS = 50;

export const problemReports: ApiFamily = (api, { records }) => {
  api.post('/api/problemreports', async (c) => {
    const report = (await bodyOf(c)) as unknown as ProblemReport;
    records.problemReports.save({ ...report, _id: randomUUID(), date: new Date().toISOString() });
    for (const { _id } of records.problemReports.all().slice(0, -MOST_REPORTS)) {
      records.problemReports.remove(_id);
    }
    return c.json({});
  });
};
