import type { Records, StoredUser } from '../../core/records.ts';
import { isOver } from './plan.ts';
import type { StoredCall, StoredInvitation } from './table.ts';

type Users = Pick<Records, 'users'>;

const isActiveExpert = (user?: StoredUser) => user?.role === 'expert' && !user.inactiveSince;

/** Looks after a planned call while its owner is deactivated: an invited expert, else one who may administer. */
function standInFor({ users }: Users, call: StoredCall): StoredUser | undefined {
  if (!call.plan || isOver(call, Date.now()) || !users.get(call.owner._id)?.inactiveSince) return undefined;
  const invited = call.plan.invitations.map(({ user = '' }) => users.get(user));
  const mayAdminister = (user: StoredUser) => user.hasAdminPrivileges === true && isActiveExpert(user);
  return invited.find(isActiveExpert) ?? users.all().find(mayAdminister);
}

/**
 * The owner of a call, with their present name and address. If the account was deleted, these are the ones that the
 * call was made with.
 */
export function ownerOf(records: Users, call: StoredCall) {
  const { _id, name, email } = standInFor(records, call) ?? records.users.get(call.owner._id) ?? call.owner;
  return { _id, name, email };
}

/** The invitations of a planned call, with one for the person who stands in for its owner. */
export function expectedAt(records: Users, call: StoredCall): StoredInvitation[] {
  const { invitations = [] } = call.plan ?? {};
  const standIn = standInFor(records, call)?._id;
  return !standIn || invitations.some(({ user }) => user === standIn)
    ? invitations
    : [...invitations, { user: standIn, inviteID: call.defaultInvitationID }];
}
