import { exceededWorkingHours, isAway } from '../../../../shared/rules/availability.ts';
import type { Chat } from '../rules.ts';

/** Whether the people of a chat could be called, by somebody who is in no call. */
export function ableToCall({ type, partner }: Chat): boolean {
  if (type === 'group') return true;
  if (!partner?.onlineStatus || partner.inactive || exceededWorkingHours(partner.availability)) return false;
  return partner.onlineStatus.online || partner.onlineStatus.hasPush;
}

/** Whether the partner of a chat is away or offline, so that an answer may take a while. */
export const isUnavailable = ({ partner }: Chat): boolean =>
  partner !== undefined &&
  (isAway(partner.availability) ||
    exceededWorkingHours(partner.availability) ||
    !partner.onlineStatus?.online);

export const membersOf = ({ participants }: Pick<Chat, 'participants'>) =>
  participants.flatMap(({ user, left }) => (user?.name && !left ? user : []));
