import { deserialize, serialize } from 'node:v8';

import type { Records } from '../../../core/records.ts';
import { MINUTE } from '../../../core/time.ts';
import type { Conference } from './memory.ts';

/** The version of what `content` holds. A call that was written down in another form counts as ended. */
const SHAPE = 2;

interface SavedConference {
  /** The id of the call. */
  _id: string;
  /** When the conference was last written down, and so was running. */
  aliveAt: number;
  shape?: number;
  /** A serialized `Conference`. JSON couldn't hold its maps and sets. */
  content: string;
}

/** After a longer break the members have hung up, so the call isn't taken up again. */
const LONGEST_BREAK = MINUTE;

/** Keeps the running conferences in the database, so that a platform that was killed takes them up again. */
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
