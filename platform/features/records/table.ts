import type { Party } from '../../../src/protocol/connection.ts';
import type { Records, StoredUser } from '../../core/records.ts';

export interface RecordedMember extends Party {
  /** Id of the account; a guest has none. */
  user?: string;
  /** Ids of the teams that they belonged to then. */
  teams?: string[];
  /** Each time that they were in the call. */
  visits: { came: number; went?: number }[];
  /** They could write the notes until they left the call, which has ended since. */
  couldWriteNotes?: boolean;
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
  /** `editor` is the id of an account, whose address may change meanwhile. */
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

const teamKey = (id: string) => `team ${id}`;

const seersOf = ({ owner, members, team }: CallRecord) =>
  new Set([owner._id, ...members.flatMap(({ user }) => user ?? []), ...team.map(teamKey)]);

/**
 * Opens the records of calls, with a list of who sees which. Nobody's history has to be found by reading everybody's.
 */
export function openCallRecords(records: Records) {
  const table = records.table<CallRecord>('callRecords');
  const seers = records.table<{ _id: string; who: string; call: string }>('callSeers', 'who');

  function link(record: CallRecord, before?: CallRecord) {
    const [now, then] = [seersOf(record), before ? seersOf(before) : new Set<string>()];
    const idOf = (who: string) => `${record._id}/${who}`;
    for (const who of now) if (!then.has(who)) seers.save({ _id: idOf(who), who, call: record._id });
    for (const who of then) if (!now.has(who)) seers.remove(idOf(who));
  }

  // Older data folders have no such list.
  if (!records.facts.get('callSeers')) {
    records.together(() => {
      for (const record of table.all()) link(record);
      records.facts.save({ _id: 'callSeers', value: 'done' });
    });
  }

  return {
    ...table,
    save(record: CallRecord) {
      link(record, table.get(record._id));
      return table.save(record);
    },
    remove(id: string) {
      const record = table.get(id);
      if (record) for (const who of seersOf(record)) seers.remove(`${id}/${who}`);
      table.remove(id);
    },
    /** What a person and their teams may see. */
    seenBy({ _id, teams }: Pick<StoredUser, '_id' | 'teams'>): CallRecord[] {
      const links = [_id, ...teams.map(teamKey)].flatMap((who) => seers.where('who', who));
      return [...new Set(links.map(({ call }) => call))].flatMap((call) => table.get(call) ?? []);
    },
  };
}

export const openCallMessages = (records: Records) => records.table<RecordedMessage>('callMessages', 'call');
