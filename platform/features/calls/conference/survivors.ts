import { deserialize, serialize } from 'node:v8';

import type { Records } from '../../../core/records.ts';
import { MINUTE } from '../../../core/time.ts';

interface Survivor {
  /** The call's. */
  _id: string;
  /** When it was known to run. */
  aliveAt: number;
  /** What is serialized holds maps and sets. */
  content: string;
}

/** Who waits longer has hung up. */
const LONGEST_BREAK = MINUTE;

/** What is written down of the running conferences, so that a platform that was killed takes them up again. */
export function openSurvivors<Kept>(records: Records) {
  const table = records.lastingTable<Survivor>('runningCalls');
  const isFresh = ({ aliveAt }: Survivor) => Math.abs(Date.now() - aliveAt) < LONGEST_BREAK;
  return {
    has: (callID: string) => [table.get(callID)].some((one) => one && isFresh(one)),
    keep: (_id: string, kept: Kept) =>
      table.save({ _id, aliveAt: Date.now(), content: serialize(kept).toString('base64') }),
    forget: (callID: string) => table.remove(callID),
    all() {
      for (const one of table.all()) if (!isFresh(one)) table.remove(one._id);
      return table.all().map(({ _id, content }) => ({
        callID: _id,
        kept: deserialize(Buffer.from(content, 'base64')) as Kept,
      }));
    },
  };
}
