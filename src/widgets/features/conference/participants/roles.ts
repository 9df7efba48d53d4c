import type { Participant } from '../../../../protocol/conference.ts';
import type { TextTable } from '../../../app/translations.ts';

type Skilled = Partial<Pick<Participant, 'skills'>>;

export const isModerator = ({ skills }: Skilled): boolean => Boolean(skills?.skin_moderator);
export const isReferent = ({ skills }: Skilled): boolean => Boolean(skills?.skin_referent);

/** The letter on a member's profile icon. */
export function roleBadge(member: Skilled, callType?: string): 'M' | 'R' | undefined {
  if (isModerator(member)) return 'M';
  return isReferent(member) && callType === 'training' ? 'R' : undefined;
}

/** A training calls the roles by other names. */
export const roleText = (t: TextTable, role: string, callType?: string): string =>
  callType === 'training' ? t(`conference.role.training.${role}`) : t(`conference.role.${role}`);
