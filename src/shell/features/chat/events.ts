import type { ChatNews } from '../../../protocol/chat.ts';

declare module '../../core/broadcasts.ts' {
  /** The server's news about states, typing and deletions go on only for the chat that is open. */
  interface BroadcastMessages extends ChatNews {
    'chat:active': string | null;
    /** Shows the drop zone of the chat that is open. */
    'chat:dropzone': void;
    /** The line to the server is new: what happened meanwhile has to be read. */
    'chat:initialized': void;
    'chat:message:update': void;
    /** Something stands above the chat, which leaves the keys to it. */
    'chat:pause': void;
    'chat:resume': void;
    /** The list of chats is out of date. */
    'chat:update': void;
    /** A message with this id was read in its chat. */
    'notification:chat:read': string;
  }
}
