import { randomUUID } from 'node:crypto';

import { HTTPException } from 'hono/http-exception';

import type { StoredReport } from '../../../src/protocol/problemReports.ts';
import { newestLines } from '../../../src/shared/texts/newestLines.ts';
import type { ApiFamily } from '../../core/api.ts';
import type { Records } from '../../core/records.ts';
import { administrator, tokenOf } from '../../core/request.ts';

/** Problem reports are kept as they came, for people to read. */
export const openReports = (records: Records) =>
  records.table<StoredReport & { sender?: string }>('problemReports', 'sender');

/** In characters, for a stranger's report, because the list of all reports is read at once. */
const LONGEST_OF_STRANGERS = 64 * 1024;

/** The report, without the oldest lines of its log if it would be too long. */
function shortened<Sent extends { jsLog?: string[] | null }>(report: Sent): Sent {
  const room = LONGEST_OF_STRANGERS - JSON.stringify({ ...report, jsLog: [] }).length;
  if (room < 0) throw new HTTPException(413, { message: 'TooLarge' });
  return report.jsLog ? { ...report, jsLog: newestLines(report.jsLog, room) } : report;
}

/** Anybody may report a problem, also who can't sign in: only so many are kept, and nobody pushes out all others. */
const MOST_REPORTS = 50;
const MOST_OF_ONE_USER = 10;

export const problemReports: ApiFamily = (route, platform) => {
  const ofUsers = openReports(platform.records);
  const ofStrangers = platform.records.table<StoredReport>('strangersReports');

  route(
    'POST /api/problemreports',
    { body: { user: 'text', comments: 'text', jsLog: ['text'] }, work: 50 },
    (c, { body: report }) => {
      const sender = platform.signIns.user(tokenOf(c))?._id;
      const own = { _id: randomUUID(), date: new Date().toISOString() };
      if (!sender) {
        ofStrangers.save({ ...shortened(report), ...own });
        return ofStrangers.keepLatest(MOST_REPORTS);
      }
      ofUsers.save({ ...report, ...own, sender });
      for (const { _id } of ofUsers.where('sender', sender).slice(0, -MOST_OF_ONE_USER)) ofUsers.remove(_id);
      ofUsers.keepLatest(MOST_REPORTS);
    },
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
