import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { createAccounts } from '../account/accounts.ts';
import { openInstructions, type InstructionHead } from './table.ts';

type Shared = Pick<InstructionHead, 'sharedWithTeams' | 'sharedWithUsers'>;

/**
 * Who goes on with an instruction: the longest-standing expert of its author's team, else of one that it is shared
 * with. Nobody gets to see what their teams don't.
 */
export function heirOf(
  { sharedWithTeams, sharedWithUsers }: Shared,
  { team = '', teams }: Pick<StoredUser, 'team' | 'teams'>,
  users: StoredUser[],
): StoredUser | undefined {
  const experts = users
    .filter(({ role, inactiveSince }) => role === 'expert' && !inactiveSince)
    // The oldest accounts don't know their date.
    .toSorted((one, other) => Date.parse(one.created ?? '1970') - Date.parse(other.created ?? '1970'));
  for (const id of [team, ...teams, ...sharedWithTeams]) {
    const heir = experts.find((expert) => expert.teams.includes(id));
    if (heir) return heir;
  }
  return experts.find(({ _id }) => sharedWithUsers.includes(_id));
}

/** An instruction outlives its author's account, so somebody must be able to correct and withdraw it. */
export function createHeirs({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const { heads } = openInstructions(records);

  service(createAccounts).on('deleted', (author) => {
    for (const head of heads.where('creator', author._id)) {
      const heir = heirOf(head, author, records.users.all());
      if (heir) heads.save({ ...head, creator: heir._id });
    }
  });
}
