import type { ChatParticipant, ChatUser } from '../../../../protocol/chat.ts';
import { merge } from '../../../../shared/rules/versions.ts';
import { getParticipant, type Chat } from '../rules.ts';

const FEWEST = 2;

export const mayRemove = ({ owner, participants }: Chat, user: ChatUser, me: string | undefined) =>
  user._id !== me && user._id !== owner?._id && participants.length > FEWEST;

export const withoutMember = (group: Chat, { _id }: ChatUser): Chat => ({
  ...group,
  participants: group.participants.filter(({ user }) => user?._id !== _id),
});

export const withMember = (group: Chat, user: ChatUser, now: Date): Chat => ({
  ...group,
  participants: [...group.participants, { muted: false, joined: now.toISOString(), user }],
});

/** The group without members who have left. */
export const asEdited = (group: Chat): Chat => ({
  ...group,
  participants: group.participants.filter(({ left }) => !left),
});

/** `mine` with what has become of the group since `before`, member by member. */
export function joinGroup(before: Chat, mine: Chat, theirs: Chat): Chat {
  const isIn = (group: Chat, { user }: ChatParticipant) => getParticipant(group, user?._id) !== null;
  const kept = theirs.participants.filter((one) => isIn(mine, one) || !isIn(before, one));
  const added = mine.participants.filter((one) => !isIn(before, one) && !isIn(theirs, one));
  return { ...merge(before, mine, theirs), participants: [...kept, ...added] };
}
