import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { createAccounts } from '../account/accounts.ts';
import { successorOf } from '../account/successors.ts';
import { openInstructions, type InstructionHead } from './table.ts';

/** An instruction outlives its author's account, so somebody must be able to correct and withdraw it. */
export function createSuccessors({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const { users } = records;
  const { heads } = openInstructions(records);

  function passOn(head: InstructionHead, candidates?: StoredUser[]) {
    const successor = successorOf(head, users.all(), candidates);
    if (successor) heads.save({ ...head, creator: successor._id, formerTeams: undefined });
    else if (head.creator) heads.save({ ...head, creator: '' });
  }

  // Earlier versions left instructions with authors whose accounts were deleted.
  for (const head of heads.all()) if (head.creator && !users.get(head.creator)) passOn(head);

  service(createAccounts).on('deleted', ({ _id, team = '', teams }) => {
    for (const head of heads.where('creator', _id)) passOn({ ...head, formerTeams: [team, ...teams] });
  });

  return {
    /** The next expert of a team may come long after the last has left. */
    follow(user: StoredUser) {
      for (const head of heads.where('creator', '')) passOn(head, [user]);
    },
  };
}
