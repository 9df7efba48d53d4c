import { randomUUID } from 'node:crypto';

import type { StoredReport } from '../../../src/protocol/problemReports.ts';
import type { ApiFamily } from '../../core/api.ts';
import type { Records } from '../../core/records.ts';
import { administrator, tokenOf } from '../../core/request.ts';

/** They are kept as they came, for people to read. */
export const openReports = (records: Records) => records.table<StoredReport>('problemReports');

/** Anybody may report a problem, also who can't sign in: only so many are kept, and nobody pushes out a user's. */
const MOST_REPORTS = 50;

export const problemReports: ApiFamily = (route, platform) => {
  const ofUsers = openReports(platform.records);
  const ofStrangers = platform.records.table<StoredReport>('strangersReports');

  route(
    'POST /api/problemreports',
    async (c, sent) => {
      const report = await sent.body({ user: 'text', comments: 'text', jsLog: ['text'] });
      const reports = platform.signIns.user(tokenOf(c)) ? ofUsers : ofStrangers;
      reports.save({ ...report, _id: randomUUID(), date: new Date().toISOString() });
      reports.keepLatest(MOST_REPORTS);
    },
    { work: 50 },
  );

  route('GET /api/problemreports', (c) => {
    administrator(c, platform);
    const all = [...ofUsers.all(), ...ofStrangers.all()];
    return all.toSorted((a, b) => (a.date < b.date ? 1 : -1));
  });

  route('DELETE /api/problemreports/:id', (c) => {
    administrator(c, platform);
    for (const reports of [ofUsers, ofStrangers]) reports.remove(c.req.param('id'));
  });
};
