import type { FileRecord } from '../../../src/protocol/files.ts';
import { demand } from '../../core/checks.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { createFileStore } from './fileStore.ts';

/** Whether somebody may read, or delete, a file. Where a rule returns nothing, the usual one holds. */
type Rule = (file: FileRecord, user: StoredUser) => boolean | undefined;

/** A feature's claim on files. They stay out of people's own lists; a thumbnail is asked for as its file. */
export interface FileKeeper {
  holds(file: FileRecord): boolean;
  mayRead?: Rule;
  mayDelete?: Rule;
}

/** Which files a record of somebody's names. */
interface Naming {
  author: string;
  ids: string[];
  /** What the record has named until now. */
  before?: string[];
  /** Whether a file was uploaded for such a record. */
  isMeant(file: FileRecord): boolean;
}

type CallRule = (callID: string, user: StoredUser) => boolean;

export const isOwnOrShared = ({ metadata }: FileRecord, { _id }: Pick<StoredUser, '_id'>) =>
  metadata?.owner === _id || Boolean(metadata?.sharedWith?.includes(_id));

/** Decides who may read and who may delete a file. */
export function createFileAccess({ service }: Pick<Platform, 'service'>) {
  const fileStore = service(createFileStore);
  const keepers: FileKeeper[] = [];
  const callRules: CallRule[] = [];

  const seesCall: CallRule = (callID, user) => callRules.some((sees) => sees(callID, user));

  function byKeepers(right: 'mayRead' | 'mayDelete', file: FileRecord, user: StoredUser) {
    const answers = keepers.flatMap((keeper) =>
      keeper.holds(file) ? (keeper[right]?.(file, user) ?? []) : [],
    );
    return answers.length > 0 ? answers.includes(true) : undefined;
  }

  function isOpenTo(file: FileRecord, user: StoredUser) {
    const { sendFile, callID } = file.metadata ?? {};
    return Boolean(sendFile || isOwnOrShared(file, user) || (callID && seesCall(callID, user)));
  }

  return {
    keep: (keeper: FileKeeper) => void keepers.push(keeper),
    isKept: (file: FileRecord) => keepers.some(({ holds }) => holds(file)),
    /** Lets everybody who sees a call read its files, add to them and take them out of it. */
    openCallsTo: (sees: CallRule) => void callRules.push(sees),
    seesCall,
    /** Ends the request with 400 where a record newly names somebody else's own file, which might be deleted with it. */
    checkNames({ author, ids, before = [], isMeant }: Naming) {
      for (const id of ids.filter((one) => !before.includes(one))) {
        const record = fileStore.get(id);
        const file = record && fileStore.baseOf(record);
        demand(!file || file.metadata?.owner === author || isMeant(file));
      }
    },
    mayRead(record: FileRecord, user: StoredUser): boolean {
      const file = fileStore.baseOf(record);
      return byKeepers('mayRead', file, user) ?? isOpenTo(file, user);
    },
    mayDelete(record: FileRecord, user: StoredUser): boolean {
      const file = fileStore.baseOf(record);
      return (
        byKeepers('mayDelete', file, user) ?? (file.metadata?.owner === user._id || user.role === 'admin')
      );
    },
  };
}
