import type { ContactRecord } from './contacts.ts';
import type { FileRecord } from './files.ts';

export const LONGEST_MESSAGE = 1024;
export const LONGEST_DESCRIPTION = 150;
export const LONGEST_GROUP_NAME = 100;
export const MOST_ATTACHMENTS = 10;

/** In minutes. A message can be taken back for so long, unless the server's configuration says otherwise. */
export const DELETION_TIME = 10;

/** The body of the refusal for a team without chat. */
export const FEATURE_NOT_ENABLED = 'FEATURE_NOT_ENABLED';

/** What happened in a chat, and the text key that its line carries. */
export const CHAT_EVENTS = {
  left_chat: 'directive.chat.message.event.left_chat',
  call_invite: 'directive.chat.message.event.call_invite',
} as const;

export type ChatUser = ContactRecord & {
  team?: string;
  /** The account is deactivated. */
  inactive?: boolean;
};

/** Without a name, the account is deleted. */
export type Author = Partial<Pick<ChatUser, '_id' | 'email' | 'name'>>;

export interface ChatParticipant {
  user?: ChatUser | null;
  muted?: boolean;
  joined?: string;
  left?: string;
}

export interface ChatRecord {
  _id: string;
  type: 'direct' | 'group';
  name?: string;
  description?: string;
  owner?: ChatUser | null;
  participants: ChatParticipant[];
  /**
   * The group's picture. From the server this only says that there is one; to the server it is a data address, or null
   * to remove the picture.
   */
  icon?: string | null;
  /** The latest message of the chat. */
  message?: MessageRecord;
  unreadMessages?: number;
  isMuted?: boolean;
  /** The id of the message around which the chat opens. */
  anchor?: string;
}

export type ChatReference = Pick<ChatRecord, '_id'> & Partial<Pick<ChatRecord, 'name' | 'type'>>;

export interface NewGroup {
  type: 'group';
  name: string;
  description: string;
  participants: readonly ChatUser[];
  icon?: string;
}

export interface Attachment {
  file: string | Pick<FileRecord, '_id'>;
  /** The id of a small picture of it. */
  thumbnail?: string;
  contentType?: string;
  filename?: string;
  name?: string;
}

export interface MessageMetadata {
  eventType?: keyof typeof CHAT_EVENTS;
  callID?: { callID: string; defaultInvitationID: string };
  /** The id of the message that was forwarded. */
  originalMessage?: string;
  /** Whether it holds for all others. */
  globalState?: { userReceived?: boolean; userRead?: boolean };
}

export interface MessageRecord {
  /** Missing until the server has it. */
  _id?: string;
  /** The author's own id for it, by which the server confirms it. */
  uuid?: string;
  chat?: ChatReference;
  from?: Author;
  /** The text of the message. For an event it is a text key. */
  textContent?: string;
  /** None or "text", "event" for what happened in the chat; else what is attached. */
  type?: string;
  attachments?: Attachment[];
  states?: { user: string | { _id: string }; received?: boolean; read?: boolean }[];
  metadata?: MessageMetadata;
  isForwarded?: boolean;
  dateTime?: string | number;
}

export interface MessagePage {
  /** The oldest first. */
  docs: MessageRecord[];
  /** The number of messages in the whole chat. */
  count: number;
}

/** `offset` skips the newest messages; `anchor` asks for those around one. With `peek` they aren't marked read. */
export type PageQuery = { limit: number; peek?: true } & ({ offset: number } | { anchor: string });

/** What a client tells about its chats. */
export interface ChatBodies {
  'chat:message': MessageRecord;
  'chat:message:user:received': string[];
  /** These arrived while their chat was on screen. */
  'chat:message:user:state': string[];
  'chat:message:user:read': string[];
  'chat:message:user:typing': { user?: string; chat: string; participants: ChatUser[]; typing: boolean };
}

type Enveloped = { [Name in keyof ChatBodies]: { from: Author; body: ChatBodies[Name] } };

export interface ChatNews {
  'chat:message': MessageRecord;
  'chat:message:server:received': { uuid: string; id: string };
  'chat:message:user:state': { chat: string; id?: string; uuid?: string; metadata: MessageMetadata };
  'chat:message:user:typing': { chat: string; user: string; typing: boolean };
  'chat:message:deleted': { _id: string; chat: { _id: string } };
  /** The receiver is no member any more: they left or were removed, or the group was deleted. */
  'chat:closed': { chat: string };
  /** A group has another name, picture, owner or member. Servers may leave it out. */
  'chat:updated': { chat: string };
}

declare module './contract.ts' {
  interface ToServer extends Enveloped {}
  interface FromServer extends ChatNews {}
  interface Rest {
    'GET /api/chats': { answer: ChatRecord[] };
    /** Two people have one direct chat, however often they ask. */
    'POST /api/chats': { body: { type: 'direct'; partner: string } | NewGroup; answer: ChatRecord };
    'PUT /api/chats': { body: ChatRecord; answer: ChatRecord };
    'DELETE /api/chats/:id': { answer: unknown };
    'GET /api/chats/:id/icon': { answer: Blob };
    'POST /api/chats/:id/actions/leavegroup': { answer: unknown };
    /** Mutes the chat for the user who asks, or unmutes it. */
    'POST /api/chats/:id/actions/mute': { answer: ChatRecord };
    'GET /api/chats/:id/messages': { query: PageQuery; answer: MessagePage };
    /**
     * With `file[0]` …, `textContent` and perhaps `type`. The message comes as `chat:message`, to its author too. A
     * server that reads the `uuid` stores it once, however often it comes.
     */
    'POST /api/chats/:id/messages/attachment': { body: FormData; answer: MessageRecord | undefined };
    'GET /api/chats/:id/messages/:message': { answer: MessageRecord };
    'DELETE /api/chats/:id/messages/:message': { answer: unknown };
    'GET /api/chats/:id/messages/:message/attachment/:file': { answer: Blob };
  }
}
