import type { Plugin } from '../../core/plugin.ts';
import { chatsApi } from './chatsApi.ts';
import { addDemoChats } from './demo.ts';
import { chatting } from './live.ts';
import { createMessages } from './messages.ts';
import { messagesApi } from './messagesApi.ts';

export default {
  api: [chatsApi, messagesApi],
  live: [chatting],
  demo: { chats: addDemoChats },
  stop: async ({ service }) => void (await service(createMessages).caughtUp()),
} satisfies Plugin;
