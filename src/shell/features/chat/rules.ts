import type { ChatParticipant, ChatRecord, ChatUser, MessageRecord } from '../../../protocol/chat.ts';

/** A chat as screens show it. */
export interface Chat extends ChatRecord {
  /** The other one of a direct chat. */
  partner?: ChatUser;
  deletedPartner?: boolean;
  iconURL?: string;
}

export function asRecord(chat: Chat): ChatRecord {
  const { partner: _partner, deletedPartner: _deleted, iconURL: _address, ...record } = chat;
  return record;
}

/** A direct chat has the name and the picture of its partner. */
export function withPartner(chat: ChatRecord, me: string | undefined, deletedUser: string): Chat {
  const partner = chat.participants.find(({ user }) => user?._id && user._id !== me)?.user;
  const iconURL = `assets/icons/${partner?.role === 'expert' ? 'expert' : 'technician'}.svg`;
  return partner
    ? { ...chat, partner, name: partner.name, iconURL }
    : { ...chat, deletedPartner: true, name: deletedUser, iconURL };
}

export const getParticipant = (
  chat: ChatRecord | undefined,
  id: string | undefined,
): ChatParticipant | null => chat?.participants.find(({ user }) => user && user._id === id) ?? null;

/** Servers name the user of a state by id or by record. */
export const stateOf = ({ states }: MessageRecord, id: string | undefined) =>
  states?.find(({ user }) => (typeof user === 'string' ? user : user?._id) === id);

export const timeOf = (message: MessageRecord | undefined): number =>
  new Date(message?.dateTime ?? 0).getTime();

/** Whether the message has a text that can be drawn. */
export const isSound = (message: MessageRecord | undefined): message is MessageRecord =>
  typeof message === 'object' && message !== null && typeof (message.textContent ?? '') === 'string';
