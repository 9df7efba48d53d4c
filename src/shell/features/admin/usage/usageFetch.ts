import type { StoredCallEntry } from '../../../../protocol/callRecords.ts';
import type { UserUsage } from '../../../../protocol/usage.ts';
import { listIn } from '../../../../shared/checks/listIn.ts';
import { createQueue } from '../../../../ui/files/queue.ts';
import type { Shell } from '../../../core/shell.ts';

export type DataKind = 'userdata' | 'calldata';

export type UsageRows =
  | { kind: 'userdata'; rows: UserUsage[] }
  | { kind: 'calldata'; rows: StoredCallEntry[] };

const BATCH = 50;

const inBatches = (ids: string[]): Set<string>[] =>
  Array.from(
    { length: Math.ceil(ids.length / BATCH) },
    (_, place) => new Set(ids.slice(place * BATCH, (place + 1) * BATCH)),
  );

/** Each request has only so much time on the line that all share. */
const MOST_AT_ONCE = 4;

/**
 * What the server knows of these members, or of their calls: fifty people a request, a few requests at a time.
 * `progress` hears the share that has been answered, in whole percent.
 */
export async function fetchUsage(
  { http }: Pick<Shell, 'http'>,
  members: Iterable<string>,
  kind: DataKind,
  progress: (percent: number) => void,
  signal?: AbortSignal,
): Promise<UsageRows> {
  let issued = 0;
  let finished = 0;
  const inTurn = createQueue(MOST_AT_ONCE);
  async function counted<Answer>(ask: () => Promise<Answer[]>): Promise<Answer[]> {
    issued++;
    const answer = listIn(await inTurn(ask));
    finished++;
    return answer;
  }
  const tell = () => progress(Math.round((finished * 100) / issued));

  const users = inBatches([...new Set(members)]).map(async (userList) => {
    const found = await counted(() => http.call('GET /api/users/list', { query: { userList }, signal }));
    if (kind === 'userdata') tell();
    return found;
  });
  if (kind === 'userdata') return { kind, rows: (await Promise.all(users)).flat() };

  const calls = users.map(async (batch) => {
    const emails = (await batch).map(({ email }) => email);
    if (emails.length === 0) throw new Error('The server knows none of these users.');
    const answers = inBatches(emails).map(async (userList) => {
      const found = await counted(() =>
        http.call('GET /api/callControl/users', { query: { userList }, signal }),
      );
      tell();
      return found;
    });
    tell();
    return (await Promise.all(answers)).flat();
  });
  const all = (await Promise.all(calls)).flat();
  return { kind, rows: [...new Map(all.map((call) => [call._id, call])).values()] };
}

/** "25:03:00": hours, however many, minutes and seconds; nothing for a call without both dates. */
export function lengthOf({ startDate, endDate }: Pick<StoredCallEntry, 'startDate' | 'endDate'>): string {
  const length = new Date(endDate ?? NaN).getTime() - new Date(startDate ?? NaN).getTime();
  if (!(length >= 0)) return '';
  const seconds = Math.floor(length / 1000);
  return [seconds / 3600, (seconds / 60) % 60, seconds % 60]
    .map((part) => String(Math.floor(part)).padStart(2, '0'))
    .join(':');
}

const UNITS: [Intl.RelativeTimeFormatUnit, number][] = [
  ['year', 365 * 24 * 3600],
  ['month', 30 * 24 * 3600],
  ['day', 24 * 3600],
  ['hour', 3600],
  ['minute', 60],
  ['second', 1],
];

/** "3 hours": about how long, in words. */
export function timeConnectedOf(seconds: number | undefined, locale: string): string {
  if (!seconds) return 'never';
  const [unit, size] = UNITS.find(([, length]) => Math.round(seconds / length) >= 1) ?? ['second', 1];
  const value = Math.round(seconds / size);
  return new Intl.NumberFormat(locale, { style: 'unit', unit, unitDisplay: 'long' }).format(value);
}
