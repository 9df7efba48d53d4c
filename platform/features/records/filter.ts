import { KNOWLEDGEBASE_FILTERS, STATUS_FILTERS, type CallQuery } from '../../../src/protocol/callRecords.ts';
import { UNREGISTERED_NAME } from '../../../src/protocol/connection.ts';
import { searchable } from '../../../src/shared/rules/searchable.ts';
import { dateOf } from '../../core/request.ts';
import { DAY } from '../../core/time.ts';
import type { CallRecord, RecordedMember, RecordedMessage } from './table.ts';

const MOST_WORDS = 20;

interface Known {
  /** Finds the member who has this address now, whichever they had in the call. */
  isAt(address: string): (member: RecordedMember) => boolean;
  chatOf(callID: string): RecordedMessage[];
}

/** The names of those who were there, and the service numbers of guests. */
const namesOf = ({ members }: CallRecord) =>
  members
    .flatMap(({ id, name, user }) => (user ? name : [name, id]))
    .filter((name) => name !== UNREGISTERED_NAME);

/** Which records answer a user's query. The chat is read only where the other texts don't decide. */
export function filterOf(query: Partial<CallQuery>, user: string, { isAt, chatOf }: Known) {
  const { knowledgebase, participant, searchText = '', status, team } = query;
  const isMeant = participant ? isAt(participant) : undefined;
  const [from, until] = [query.dateFrom, query.dateTo].map(dateOf);
  const words = searchable(searchText).match(/\S+/g)?.slice(0, MOST_WORDS) ?? [];

  function hasWords(record: CallRecord) {
    const { _id, title, short_description, long_description, location, tags } = record;
    const written = [title, short_description, long_description, location, ...tags];
    const texts = searchable([...written, ...namesOf(record)].join('\n'));
    const missing = words.filter((word) => !texts.includes(word));
    if (missing.length === 0) return true;
    const chat = searchable(
      chatOf(_id)
        .map(({ chatMessage }) => chatMessage)
        .join('\n'),
    );
    return missing.every((word) => chat.includes(word));
  }

  return (record: CallRecord): boolean =>
    (!from || record.startedAt >= Date.parse(from)) &&
    (!until || record.startedAt < Date.parse(until) + DAY) &&
    (status !== STATUS_FILTERS.SOLVED || record.completed) &&
    (status !== STATUS_FILTERS.UNSOLVED || !record.completed) &&
    (knowledgebase !== KNOWLEDGEBASE_FILTERS.SHARED || record.knowledgebase) &&
    (knowledgebase !== KNOWLEDGEBASE_FILTERS.MINE || record.owner._id === user) &&
    (!team || record.team.includes(team)) &&
    (!isMeant || record.members.some(isMeant)) &&
    hasWords(record);
}
