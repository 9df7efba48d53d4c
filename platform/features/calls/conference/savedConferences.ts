import { deserialize, serialize } from 'node:v8';

import type { Records } from '../../../core/records.ts';
import { MINUTE } from '../../../core/time.ts';
import type { Conference } from './memory.ts';

/** Of what is kept. The calls that an earlier version wrote down otherwise have ended with it. */
const SHAPE = 2;

interface SavedConference {
  /** The call's. */
  _id: string;
  /** When it was known to run. */
  aliveAt: number;
  shape?: number;
  /** What is serialized holds maps and sets. */
  content: string;
}

/** Who waits longer has hung up. */
const LONGEST_BREAK = MINUTE;

/** What is written down of the running conferences, so that a platform that was killed takes them up again. */
export function openSavedConferences(records: Records) {
  const table = records.table<SavedConference>('runningCalls');
  const isFresh = ({ aliveAt, shape }: SavedConference) =>
    shape === SHAPE && Math.abs(Date.now() - aliveAt) < LONGEST_BREAK;
  return {
    has: (callID: string) => [table.get(callID)].some((one) => one && isFresh(one)),
    keep(conference: Conference) {
      const people = new Map(
        Array.from(conference.memory.people, ([id, person]) => [id, { ...person, live: {} }]),
      );
      const content = serialize({ ...conference, memory: { ...conference.memory, people } });
      table.save({
        _id: conference.callID,
        aliveAt: Date.now(),
        shape: SHAPE,
        content: content.toString('base64'),
      });
    },
    forget: (callID: string) => table.remove(callID),
    all() {
      for (const one of table.all()) if (!isFresh(one)) table.remove(one._id);
      return table.all().map(({ content }) => deserialize(Buffer.from(content, 'base64')) as Conference);
    },
  };
}
