import type { Party } from '../../../src/protocol/connection.ts';
import type { Records } from '../../core/records.ts';

export interface RecordedMember extends Party {
  /** Id of the account; a guest has none. */
  user?: string;
  /** Each time that they were in the call. */
  visits: { came: number; went?: number }[];
}

/**
 * What is left of a call that took place; its `_id` is the call's. It stands apart from the call, of which a running
 * conference holds a copy. Times are milliseconds.
 */
export interface CallRecord {
  _id: string;
  owner: { _id: string; name: string; email: string };
  isScheduled: boolean;
  startedAt: number;
  /** Missing while the call runs. */
  endedAt?: number;
  /** The last time that it was known to run. */
  aliveAt: number;
  members: RecordedMember[];
  title: string;
  short_description: string;
  long_description: string;
  location: string;
  tags: string[];
  completed: boolean;
  knowledgebase: boolean;
  /** Ids of the teams that it is shared with. */
  team: string[];
  lastEditor?: string;
  lastEditDate?: number;
  lock?: { editor: string; refreshedAt: number };
}

/** One message of a conference's chat. */
export interface RecordedMessage {
  _id: string;
  call: string;
  date: string;
  from: string;
  chatMessage: string;
  isHidden?: boolean;
}

export const openCallRecords = (records: Records) => records.lastingTable<CallRecord>('callRecords');

export const openCallMessages = (records: Records) =>
  records.lastingTable<RecordedMessage>('callMessages', 'call');
