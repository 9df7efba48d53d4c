import { useEffect, useState } from 'react';

import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useShell } from '../../../core/useShell.ts';
import type { Chat } from '../rules.ts';
import { ChatToolbar } from './ChatToolbar.tsx';
import { ChatView } from './ChatView.tsx';
import { useFollowedChat } from './useFollowedChat.ts';

import './chatView.css';

export default function ChatDialog({ locals, close }: DialogProps<{ chat: Chat }>) {
  const { broadcasts } = useShell();
  const [chat, setChat] = useFollowedChat(locals.chat);
  const [paused, setPaused] = useState(false);

  useEffect(() => {
    const life = new AbortController();
    broadcasts.on('chat:pause', () => setPaused(true), life);
    broadcasts.on('chat:resume', () => setPaused(false), life);
    return () => life.abort();
  }, [broadcasts]);

  return (
    <>
      <ChatToolbar chat={chat} onChange={setChat} onClose={close} />
      <ChatView chat={chat} paused={paused} />
    </>
  );
}
