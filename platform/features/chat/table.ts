import type { Attachment, ChatRecord, MessageMetadata } from '../../../src/protocol/chat.ts';
import type { Records } from '../../core/records.ts';

export interface StoredChat extends Pick<ChatRecord, '_id' | 'type' | 'name' | 'description'> {
  owner: string;
  /** The ids of the two people of a direct chat. */
  pair?: string;
  /** A mark in the address of the picture. It is new with each picture, so that clients fetch that. */
  icon?: string;
}

export interface Member {
  _id: string;
  chat: string;
  user: string;
  muted: boolean;
  joined: string;
  left?: string;
  /** Has left, and may still say so once. */
  mayTakeLeave?: boolean;
}

export interface StoredMessage {
  _id: string;
  chat: string;
  from: string;
  uuid?: string;
  /** Author and `uuid`, by which a message that comes again is known. */
  origin?: string;
  type: string;
  textContent: string;
  attachments: (Attachment & { file: string })[];
  /** One for each recipient. */
  states: { user: string; received: boolean; read: boolean; notification?: string }[];
  metadata: MessageMetadata;
  isForwarded?: boolean;
  dateTime: string;
}

export const memberId = (chat: string, user: string) => `${chat}/${user}`;

export const pairOf = (...users: string[]) => users.toSorted().join('/');

export const openChatTables = ({ table }: Pick<Records, 'table'>) => ({
  chats: table<StoredChat>('chats', 'pair'),
  members: table<Member>('chatMembers', 'chat', 'user'),
  /** The pictures of groups, under the ids of their chats. */
  icons: table<{ _id: string; content: string }>('chatIcons'),
  messages: table<StoredMessage>('chatMessages', 'chat', 'origin'),
  /** What a member has yet to read, so that nobody goes through a whole chat to count it. */
  unread: table<{ _id: string; member: string; message: string }>('chatUnread', 'member'),
  /** Files whose message is still on its way. */
  uploads: table<{ _id: string }>('chatUploads'),
  /** The chats in which a file stands; forwarding adds more. */
  uses: table<{ _id: string; file: string; chat: string }>('chatFiles', 'file'),
});

export type ChatTables = ReturnType<typeof openChatTables>;

export const filesOf = ({ attachments }: StoredMessage) =>
  attachments.flatMap(({ file, thumbnail }) =>
    thumbnail && thumbnail !== file ? [file, thumbnail] : [file],
  );

export function saveMessage({ messages, unread, uses }: ChatTables, message: StoredMessage) {
  const { _id, chat, states } = message;
  for (const { user, read } of states) {
    if (!read) unread.save({ _id: `${_id}/${user}`, member: memberId(chat, user), message: _id });
  }
  for (const file of filesOf(message)) uses.save({ _id: `${_id}/${file}`, file, chat });
  return messages.save(message);
}
