import { useEffect, useState } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createDragService } from '../../files/dragService.ts';
import { createChatService } from '../chatService.ts';
import type { Chat } from '../rules.ts';
import { ChatToolbar } from './ChatToolbar.tsx';
import { ChatView } from './ChatView.tsx';

import './chatView.css';

export default function ChatDialog({ locals, close }: DialogProps<{ chat: Chat }>) {
  const { broadcasts } = useShell();
  const { chats } = useService(createChatService);
  const listed = useValue(chats.list).find(({ _id }) => _id === locals.chat._id);
  const chat = listed ?? locals.chat;
  const isLoaded = useValue(chats.status) === 'ready';
  const isClosed = chat.type === 'group' && !listed && isLoaded;
  const dragService = useService(createDragService);
  const [paused, setPaused] = useState(false);

  useEffect(() => dragService.block(), [dragService]);

  useEffect(() => {
    const life = new AbortController();
    broadcasts.on('chat:pause', () => setPaused(true), life);
    broadcasts.on('chat:resume', () => setPaused(false), life);
    return () => life.abort();
  }, [broadcasts]);

  return (
    <>
      <ChatToolbar chat={chat} isClosed={isClosed} onClose={close} />
      <ChatView chat={chat} paused={paused} isClosed={isClosed} />
    </>
  );
}
