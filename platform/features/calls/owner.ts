import { isAway } from '../../../src/shared/rules/availability.ts';
import type { Records, StoredUser } from '../../core/records.ts';
import { successorOf } from '../account/successors.ts';
import { isOver } from './plan.ts';
import type { StoredCall } from './table.ts';

/**
 * Who looks after a call: its owner. While that one is deactivated or deleted, a planned call has the colleague who was
 * told of it, else an invited expert, else one of the team. Those who are away when it starts come last. Nobody takes
 * over a call that is over.
 */
export function hostOf(
  call: StoredCall,
  users: Pick<Records['users'], 'all' | 'get'>,
  now = Date.now(),
): StoredUser | undefined {
  const { deputy, formerTeams, plan } = call;
  const owner = users.get(call.owner._id);
  if (!plan || (owner && !owner.inactiveSince)) return owner;
  const all = users.all();
  const invited = plan.invitations.flatMap(({ user }) => user ?? []);
  const left = {
    sharedWithUsers: invited,
    formerTeams: owner ? [owner.team ?? '', ...owner.teams] : formerTeams,
  };
  const there = all.filter(({ availability }) => !isAway(availability, new Date(plan.startDate)));
  const isInvited = (user: StoredUser) => invited.includes(user._id);
  const told = all.filter((user) => user._id === deputy?.user);
  const others = [there.filter(isInvited), there, all.filter(isInvited), all];
  const candidates = isOver(call, now) ? [told] : [told, ...others];
  return candidates.flatMap((some) => successorOf(left, all, some) ?? [])[0];
}

/**
 * Whom a call names as its owner, with their present name and address. If there is nobody, these are the ones that the
 * call was made with.
 */
export function ownerOf({ users }: Pick<Records, 'users'>, call: StoredCall) {
  const { _id, name, email } = hostOf(call, users) ?? call.owner;
  return { _id, name, email };
}
