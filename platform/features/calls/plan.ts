import type { StoredCall, StoredInvitation } from './table.ts';

type Call = Pick<StoredCall, 'defaultInvitationID' | 'deputy' | 'endedAt' | 'plan'>;

/** The invitations of all who take part in a planned call, be it only in place of its owner. */
export function invitationsOf({ deputy, plan }: Pick<Call, 'deputy' | 'plan'>): StoredInvitation[] {
  const { invitations = [] } = plan ?? {};
  const isInvited = !deputy || invitations.some(({ inviteID }) => inviteID === deputy.inviteID);
  return isInvited ? invitations : [...invitations, deputy];
}

export const isInvitation = (call: Call, inviteID: unknown) =>
  inviteID === call.defaultInvitationID || invitationsOf(call).some((one) => one.inviteID === inviteID);

/** Whether an empty call can be entered no more: a scheduled one can, again and again, until its planned end. */
export const isOver = ({ endedAt, plan }: Call, now: number) =>
  plan ? now >= plan.targetEndDate : Boolean(endedAt);

/**
 * Whether a planned call hasn't opened yet. Until then only its owner comes in, and people who are let in from inside.
 */
export const isEarly = ({ plan }: Pick<Call, 'plan'>, now: number) => now < (plan?.unlockDate ?? 0);

export const typeOf = ({ plan }: Pick<Call, 'plan'>) =>
  plan ? (plan.trainingCall ? 'training' : 'scheduled') : 'base';
