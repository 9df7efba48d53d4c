import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';
import { createChatService } from './chatService.ts';
import { UnreadBadge } from './UnreadBadge.tsx';

export default {
  routes: [
    {
      name: 'CHAT',
      path: '/chat',
      hidden: { afterSuccessfulLogin: '' },
      page: () => import('./list/ChatPage.tsx'),
    },
  ],
  dialogs: { CHAT: lazyPart(() => import('./list/ChatsDialog.tsx')) },
  places: { atChatEntry: [UnreadBadge] },
  atStart: [createChatService],
} satisfies Plugin;
