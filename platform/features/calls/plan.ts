import type { StoredCall } from './table.ts';

type Call = Pick<StoredCall, 'defaultInvitationID' | 'endedAt' | 'plan'>;

export const isInvitation = ({ defaultInvitationID, plan }: Call, inviteID: unknown) =>
  inviteID === defaultInvitationID || plan?.invitations.some((one) => one.inviteID === inviteID) === true;

/** Whether an empty call can be entered no more: a scheduled one can, again and again, until its planned end. */
export const isOver = ({ endedAt, plan }: Call, now: number) =>
  plan ? now >= plan.targetEndDate : Boolean(endedAt);

/**
 * Whether a planned call hasn't opened yet. Until then only its owner comes in, and people who are let in from inside.
 */
export const isEarly = ({ plan }: Pick<Call, 'plan'>, now: number) => now < (plan?.unlockDate ?? 0);

export const typeOf = ({ plan }: Pick<Call, 'plan'>) =>
  plan ? (plan.trainingCall ? 'training' : 'scheduled') : 'base';
