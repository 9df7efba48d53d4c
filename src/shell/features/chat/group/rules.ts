import type { ChatUser } from '../../../../protocol/chat.ts';
import type { Chat } from '../rules.ts';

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
