import type { CallQuery } from '../../../src/protocol/callRecords.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { found, isAdministrator } from '../../core/request.ts';
import { filterOf } from './filter.ts';
import { openCallMessages, openCallRecords, type CallRecord, type RecordedMember } from './table.ts';

const sees = ({ owner, members, team }: CallRecord, user: StoredUser) =>
  owner._id === user._id ||
  members.some((member) => member.user === user._id) ||
  team.some((id) => user.teams.includes(id)) ||
  isAdministrator(user);

/** The records of the calls that took place. For people who may not see one it does not exist. */
export function createCallRecords({ records }: Pick<Platform, 'records'>) {
  const table = openCallRecords(records);
  const messages = openCallMessages(records);

  const seenBy = (callID: string, user: StoredUser) =>
    [table.get(callID)].find((record) => record && sees(record, user));

  const chatOf = (callID: string) => messages.where('call', callID).filter(({ isHidden }) => !isHidden);

  /** Guests, and people whose account is gone, are known by the address of that day alone. */
  function isAt(...addresses: string[]) {
    const accounts = new Map(addresses.map((one) => [one, records.users.where('email', one)[0]?._id]));
    const users = new Set(accounts.values());
    return ({ id, user }: RecordedMember) =>
      (user !== undefined && users.has(user)) || (accounts.has(id) && !(user && accounts.get(id)));
  }

  return {
    all: () => table.all(),
    isAt,
    seenBy,
    /** Without such a record the request ends with 404. */
    require: (callID: string, user: StoredUser) => found(seenBy(callID, user)),
    /** Whether a user sees this call, also while it still runs. */
    sees: (callID: string, user: StoredUser) => seenBy(callID, user) !== undefined,
    /** The oldest first. */
    search: (query: Partial<CallQuery>, user: StoredUser) =>
      (isAdministrator(user) ? table.all() : table.seenBy(user))
        .filter(filterOf(query, user._id, { isAt, chatOf }))
        .toSorted((a, b) => a.startedAt - b.startedAt),
    /** Ids of the accounts that took part so far. */
    usersOf: (callID: string) => table.get(callID)?.members.flatMap(({ user }) => user ?? []) ?? [],
    chatOf,
    save: table.save,
    remove(callID: string) {
      records.together(() => {
        for (const { _id } of messages.where('call', callID)) messages.remove(_id);
        table.remove(callID);
      });
    },
  };
}
