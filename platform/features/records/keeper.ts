import type { ConferenceState } from '../../../src/protocol/conference.ts';
import type { Party } from '../../../src/protocol/connection.ts';
import { decodeChatText } from '../../../src/shared/texts/chatText.ts';
import type { Platform } from '../../core/platform.ts';
import { steadyClock } from '../../core/time.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import { ownerOf } from '../calls/owner.ts';
import type { StoredCall } from '../calls/table.ts';
import { openDetails } from '../scheduling/table.ts';
import { notesWriters } from './lateNotes.ts';
import { openCallMessages, openCallRecords, type CallRecord, type RecordedMember } from './table.ts';

/** In ms. The record of a call that a kill cut off is too short by this time at most. */
const SIGN_OF_LIFE = 10_000;
/** How many visits of one member are kept. Further ones make the last visit longer. */
const MOST_VISITS = 100;

function gone(member: RecordedMember, went: number): RecordedMember {
  return { ...member, visits: member.visits.map((visit) => ({ went, ...visit })) };
}

const ended = (record: CallRecord, endedAt: number): CallRecord => ({
  ...record,
  endedAt,
  members: record.members.map((member) => gone(member, endedAt)),
});

/** Writes the record of every call as it happens. */
export function createKeeper({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const conferences = service(createConferences);
  const table = openCallRecords(records);
  const messages = openCallMessages(records);
  const details = openDetails(records);
  /** A clock for each running call, which nobody sets: visits get their true length even if the system's time changes. */
  const running = new Map<string, () => number>();

  for (const record of table.all()) if (!record.endedAt) table.save(ended(record, record.aliveAt));

  // Records of earlier versions don't know the teams: those of today come closest.
  records.together(() => {
    const teamsOf = new Map(records.users.all().map(({ _id, teams }) => [_id, teams]));
    const isUntold = ({ user = '', teams }: RecordedMember) => !teams && teamsOf.has(user);
    for (const record of table.all().filter(({ members }) => members.some(isUntold))) {
      const members = record.members.map((member) =>
        isUntold(member) ? { ...member, teams: teamsOf.get(member.user!) } : member,
      );
      table.save({ ...record, members });
    }
  });

  /** Always on the stored record: people edit it while the call runs. */
  function change(callID: string, how: (record: CallRecord, now: number) => CallRecord) {
    const now = running.get(callID)?.();
    const record = now && table.get(callID);
    if (record) table.save({ ...how(record, now), aliveAt: now });
  }

  function firstRecord(call: StoredCall, now: number): CallRecord {
    const { _id, plan, title, description, tags } = call;
    return {
      _id,
      owner: ownerOf(records, call),
      isScheduled: plan !== undefined,
      startedAt: now,
      aliveAt: now,
      members: [],
      title,
      short_description: plan ? description : '',
      long_description: plan ? '' : description,
      location: details.get(_id)?.location ?? '',
      tags,
      completed: false,
      knowledgebase: false,
      team: [],
    };
  }

  function came(call: StoredCall, { id, name }: Party) {
    const clock = running.get(call._id) ?? steadyClock();
    running.set(call._id, clock);
    const now = clock();
    const record = table.get(call._id) ?? firstRecord(call, now);
    const place = record.members.findIndex((member) => member.id === id);
    const earlier = record.members[place]?.visits ?? [];
    const visits = [...earlier.slice(0, MOST_VISITS - 1), { came: earlier[MOST_VISITS - 1]?.came ?? now }];
    const [account] = records.users.where('email', id);
    const member = { id, name, user: account?._id, teams: account?.teams, visits };
    const members = place < 0 ? [...record.members, member] : record.members.with(place, member);
    table.save({ ...record, members, endedAt: undefined, aliveAt: now });
  }

  function went({ _id }: StoredCall, { id }: Party) {
    change(_id, (record, now) => ({
      ...record,
      members: record.members.map((member) => (member.id === id ? gone(member, now) : member)),
    }));
  }

  function keepChat({ callID, history }: ConferenceState, before: ConferenceState) {
    for (const [place, entry] of history.entries()) {
      const { id, user, action, isHidden } = entry;
      if (entry === before.history[place] || action.name !== 'chat') continue;
      const chatMessage = decodeChatText(action.params.message);
      messages.save({
        _id: id,
        call: callID,
        date: action.timestamp,
        from: user.name,
        chatMessage,
        isHidden,
      });
    }
  }

  conferences.onMember((call, member, isThere) => (isThere ? came(call, member) : went(call, member)));

  conferences.onChange(({ _id }, before) => {
    const state = conferences.find(_id)?.state;
    if (!state) {
      const writers = notesWriters(before);
      change(_id, (record, now) => {
        const { members, ...rest } = ended(record, now);
        return {
          ...rest,
          members: members.map((member) => ({ ...member, couldWriteNotes: writers.has(member.id) })),
        };
      });
      running.delete(_id);
      return;
    }
    if (state.history !== before.history) keepChat(state, before);
  });

  const beat = setInterval(() => {
    for (const callID of running.keys()) change(callID, (record) => record);
  }, SIGN_OF_LIFE).unref();

  return { stop: () => clearInterval(beat) };
}
