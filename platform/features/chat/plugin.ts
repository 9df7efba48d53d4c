import type { Platform } from '../../core/platform.ts';
import type { Plugin } from '../../core/plugin.ts';
import { followAccounts } from './accountNews.ts';
import { chatsApi } from './chatsApi.ts';
import { addDemoChats } from './demo.ts';
import { chatting } from './live.ts';
import { createMessages } from './messages.ts';
import { messagesApi } from './messagesApi.ts';

const start = (_: unknown, { service }: Platform) => service(followAccounts);

export default {
  api: [start, chatsApi, messagesApi],
  live: [chatting],
  demo: { chats: addDemoChats },
  stop: async ({ service }) => void (await service(createMessages).caughtUp()),
} satisfies Plugin;
