import { useEffect, useState } from 'react';

import type { ChatUser } from '../../../../protocol/chat.ts';
import type { ContactPresence } from '../../../../protocol/connection.ts';
import { useShell } from '../../../core/useShell.ts';
import type { Chat } from '../rules.ts';

/** A chat whose partner comes, goes and changes their availability. */
export function useFollowedChat(opened: Chat) {
  const { broadcasts } = useShell();
  const [chat, setChat] = useState(opened);

  useEffect(() => {
    const life = new AbortController();
    const change = (isMeant: (partner: ChatUser) => boolean, changes: Partial<ChatUser>) =>
      setChat((now) => (now.partner && isMeant(now.partner) ? { ...now, partner: { ...now.partner, ...changes } } : now));
    const follow = ({ email, onlineStatus }: ContactPresence) =>
      change((partner) => partner.email === email, { onlineStatus });

    broadcasts.on('connection:userConnected', follow, life);
    broadcasts.on('connection:userDisconnected', follow, life);
    broadcasts.on(
      'availabilty:updated',
      (news) => change(({ _id }) => _id === news?.user, { availability: news?.availability }),
      life,
    );
    return () => life.abort();
  }, [broadcasts]);

  return [chat, setChat] as const;
}
