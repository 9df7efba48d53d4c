import { useEffect, useState } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createChatService } from '../chatService.ts';
import type { Chat } from '../rules.ts';
import { ChatDropzone } from '../writing/ChatDropzone.tsx';
import { createDraft, type Draft } from '../writing/draft.ts';
import { InputRow } from '../writing/InputRow.tsx';
import { createConversation } from './conversation.ts';
import { Messages } from './Messages.tsx';
import { isUnavailable } from './rules.ts';
import { createTyping, type Typing } from './typing.ts';

/** One chat: what was said, and the place to say more. While it is `paused`, keys belong to what stands above it. */
export function ChatView({ chat, paused }: { chat: Chat; paused: boolean }) {
  const shell = useShell();
  const t = useTexts();
  const [conversation] = useState(() => createConversation(shell, chat));
  const [typing] = useState(() => createTyping(shell, chat));
  const [draft] = useState(() =>
    createDraft(shell, chat, (message) => {
      typing.stop();
      if (message) conversation.showOwn(message);
      else conversation.scrollToLatest();
    }),
  );

  useEffect(() => {
    const life = new AbortController();
    typing.listen(life.signal);
    shell.broadcasts.on('chat:dropzone', draft.showDropZone, life);
    return () => {
      life.abort();
      draft.voice.cancel();
    };
  }, [shell, typing, draft]);

  return (
    <>
      <Messages chat={chat} conversation={conversation} />
      <Activity chat={chat._id} typing={typing} />
      <div className="chat-footer">
        {chat.deletedPartner ? (
          <p className="chat-notice">{t('directive.chat.partner.deleted')}</p>
        ) : (
          <>
            <ChatDropzone draft={draft} />
            <PartnerNotice chat={chat} draft={draft} />
            <InputRow draft={draft} typing={typing} paused={paused} />
          </>
        )}
      </div>
    </>
  );
}

/** Keeps its line when it has nothing to say, so that the messages don't move. */
function Activity({ chat, typing }: { chat: string; typing: Typing }) {
  const t = useTexts();
  const user = useValue(typing.other);
  const isSending = useValue(useService(createChatService).letters).some(
    ({ message }) => message.files && message.chat._id === chat,
  );
  return (
    <output className="chat-activity">
      <span className="chat-one-line">{user && t('directive.chat.userIsTyping', { user })}</span>
      {isSending && t('directive.chat.sending')}
    </output>
  );
}

function PartnerNotice({ chat, draft }: { chat: Chat; draft: Draft }) {
  const t = useTexts();
  const [isDismissed, setDismissed] = useState(false);
  const { isDropZoneVisible } = useValue(draft.written);
  if (isDismissed || isDropZoneVisible || !isUnavailable(chat)) return null;
  return (
    <button type="button" className="chat-notice" onClick={() => setDismissed(true)}>
      {t('directive.chat.partner.unavailable', { partner: chat.name })}
      <Icon name="close" size={20} label={t('general.button.close')} />
    </button>
  );
}
