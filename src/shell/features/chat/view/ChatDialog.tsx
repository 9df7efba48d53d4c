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
  const chats = useValue(useService(createChatService).chats.list);
  const chat = chats.find(({ _id }) => _id === locals.chat._id) ?? locals.chat;
  const dragService = useService(createDragService);
  const [paused, setPaused] = useState(false);

  useEffect(() => {
    dragService.block();
    return dragService.unblock;
  }, [dragService]);

  useEffect(() => {
    const life = new AbortController();
    broadcasts.on('chat:pause', () => setPaused(true), life);
    broadcasts.on('chat:resume', () => setPaused(false), life);
    return () => life.abort();
  }, [broadcasts]);

  return (
    <>
      <ChatToolbar chat={chat} onClose={close} />
      <ChatView chat={chat} paused={paused} />
    </>
  );
}
