import type { Unchecked } from '../../../../protocol/contract.ts';
import type { DevelopmentLog } from '../../../../protocol/problemReports.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import type { Shell } from '../../../core/shell.ts';

declare module '../../../core/broadcasts.ts' {
  interface BroadcastMessages {
    /** A client in development mode has written something. */
    'development:log:update': void;
  }
}

export interface LogLine {
  number: number;
  /** The local time of day. */
  time: string;
  type: 'info' | 'warn' | 'error';
  /** One text an argument. */
  lines: string[];
}

/** Lines are drawn by the page: a full one never changes. */
const PAGE = 100;
const MOST_PAGES = 51;

/** What a sender wrote last, in pages, the oldest first. At least the latest 5,000 lines are kept. */
export type LogPages = LogLine[][];

export type DevelopmentLogs = ReadonlyMap<string, LogPages>;

/** The senders in rising order of their numbers; other ids follow as they came. */
export const sortSenders = (ids: string[]) => [
  ...ids.filter((id) => /^\d+$/.test(id)).toSorted((a, b) => Number(a) - Number(b)),
  ...ids.filter((id) => !/^\d+$/.test(id)),
];

function lineOf(body: unknown, number: number): LogLine {
  const { time, type, lines } = fieldsOf(body);
  const date = new Date(String(time));
  return {
    number,
    time: Number.isNaN(date.getTime()) ? '' : date.toLocaleTimeString(),
    type: type === 'warn' || type === 'error' ? type : 'info',
    lines: Array.isArray(lines) ? lines.map(String) : [],
  };
}

/** Adds to `developmentLogs` what clients in development mode write, until `signal` ends. */
export function collectDevelopmentLogs(
  { broadcasts, line, socket, storage }: Pick<Shell, 'broadcasts' | 'line' | 'socket' | 'storage'>,
  developmentLogs: Map<string, LogPages>,
  signal: AbortSignal,
): void {
  let count = 0;

  function take({ from, body }: Unchecked<DevelopmentLog>) {
    const { id } = fieldsOf(from);
    if (!body || !id || signal.aborted) return;
    const pages = developmentLogs.get(String(id)) ?? [];
    const last = pages.at(-1);
    const line = lineOf(body, count++);
    if (last && last.length < PAGE) pages[pages.length - 1] = [...last, line];
    else pages.push([line]);
    if (pages.length > MOST_PAGES) pages.shift();
    developmentLogs.set(String(id), pages);
    broadcasts.send('development:log:update');
  }

  const register = () => socket.emit('development:register', { from: { id: storage.data.serviceId ?? '' } });
  // Handled a turn later: a line about this very message can't come in its middle.
  socket.on('development:log', (message) => void setTimeout(take, 0, fieldsOf(message)), { signal });
  // After a lost line the server must be asked again.
  line.onBack(register, { signal });
  register();
}
