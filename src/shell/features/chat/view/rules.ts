import type { ChatUser } from '../../../../protocol/chat.ts';
import type { OnlineStatus } from '../../../../protocol/contacts.ts';
import { reachOf } from '../../../components/reach.ts';
import type { Chat } from '../rules.ts';

/** A chat hears of each new availability, but not every server tells anew what it makes of it. */
function reachOfPartner(partner: ChatUser) {
  const { isPresent: _hours, isAway: _absence, ...rest }: Partial<OnlineStatus> = partner.onlineStatus ?? {};
  return reachOf(rest.way ? partner : { ...partner, onlineStatus: rest });
}

/** Whether the people of a chat could be called, by somebody who is in no call. */
export const ableToCall = ({ type, partner }: Chat): boolean =>
  type === 'group' || (partner !== undefined && !partner.inactive && reachOfPartner(partner).isAbleToCall);

/** Whether the partner of a chat is away or offline, so that an answer may take a while. */
export function isUnavailable({ partner }: Chat): boolean {
  if (!partner) return false;
  const { online, isPresent, isAway } = reachOfPartner(partner);
  return !online || !isPresent || isAway;
}

export const membersOf = ({ participants }: Pick<Chat, 'participants'>) =>
  participants.flatMap(({ user, left }) => (user?.name && !left ? user : []));
