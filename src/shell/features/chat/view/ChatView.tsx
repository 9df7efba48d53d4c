import { use, useEffect, useRef, useState } from 'react';

import { SELDOM, useNow } from '../../../../ui/hooks/useNow.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { InDialog } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createOutbox } from '../outbox.ts';
import type { Chat } from '../rules.ts';
import { ChatDropzone } from '../writing/ChatDropzone.tsx';
import { createChatDraft, type ChatDraft } from '../writing/draft.ts';
import { InputRow } from '../writing/InputRow.tsx';
import { createConversation } from './conversation.ts';
import { Messages } from './Messages.tsx';
import { isUnavailable } from './rules.ts';
import { createTyping, type Typing } from './typing.ts';

interface ChatViewProps {
  chat: Chat;
  /** The keys belong to what stands above it. */
  paused: boolean;
  /** The person is no longer in it. */
  isClosed: boolean;
}

/** One chat: what was said, and the place to say more. */
export function ChatView({ chat, paused, isClosed }: ChatViewProps) {
  const shell = useShell();
  const outbox = useService(createOutbox);
  const t = useTexts();
  const { id } = use(InDialog);
  const [conversation] = useState(() => createConversation(shell, chat, id));
  const [typing] = useState(() => createTyping(shell, chat));
  const [draft] = useState(() =>
    createChatDraft(shell, chat, (message) => {
      typing.stop();
      conversation.showOwn(message);
    }),
  );

  useEffect(() => {
    const life = new AbortController();
    typing.listen(life.signal);
    shell.broadcasts.on('chat:dropzone', draft.showDropZone, life);
    if (draft.written.get().isDropZoneVisible) draft.showDropZone();
    return () => {
      life.abort();
      void draft.keepVoice();
    };
  }, [shell, typing, draft]);

  const wasClosed = useRef(isClosed);
  useEffect(() => {
    wasClosed.current = isClosed;
    if (isClosed) draft.voice.cancel();
  }, [isClosed, draft]);
  useEffect(
    () => () => {
      if (wasClosed.current) outbox.forget(chat._id);
    },
    [outbox, chat._id],
  );

  return (
    <>
      <Messages chat={chat} conversation={conversation} />
      <Activity typing={typing} />
      <div className="chat-footer">
        {isClosed && <Unsent draft={draft} />}
        {chat.deletedPartner && <p className="chat-notice">{t('directive.chat.partner.deleted')}</p>}
        {!isClosed && !chat.deletedPartner && (
          <>
            <ChatDropzone chat={chat._id} draft={draft} />
            <PartnerNotice chat={chat} draft={draft} />
            <InputRow draft={draft} typing={typing} paused={paused} />
          </>
        )}
      </div>
    </>
  );
}

/** Keeps its line when it has nothing to say, so that the messages don't move. */
function Activity({ typing }: { typing: Typing }) {
  const t = useTexts();
  const user = useValue(typing.other);
  return (
    <output className="chat-activity">
      <span className="chat-one-line">{user && t('directive.chat.userIsTyping', { user })}</span>
    </output>
  );
}

/** What was being written when the chat closed can still be taken elsewhere. */
function Unsent({ draft }: { draft: ChatDraft }) {
  const { app } = useShell();
  const t = useTexts();
  const { text } = useValue(draft.written);
  return (
    <>
      <p className="chat-notice" role="alert">
        {t('directive.chat.closed')}
      </p>
      {text.trim() && (
        <div className="chat-input">
          <p className="chat-unsent">{text}</p>
          <IconButton icon="content_copy" label={t('general.button.copy')} onClick={() => app.copy(text)} />
        </div>
      )}
    </>
  );
}

function PartnerNotice({ chat, draft }: { chat: Chat; draft: ChatDraft }) {
  const t = useTexts();
  const [isDismissed, setDismissed] = useState(false);
  const { isDropZoneVisible } = useValue(draft.written);
  const { partner, name } = chat;
  useNow(SELDOM);
  if (partner?.inactive)
    return <p className="chat-notice">{t('directive.chat.partner.inactive', { partner: name })}</p>;
  if (isDismissed || isDropZoneVisible || !isUnavailable(chat)) return null;
  return (
    <button type="button" className="chat-notice" onClick={() => setDismissed(true)}>
      {t('directive.chat.partner.unavailable', { partner: name })}
      <Icon name="close" size={20} label={t('general.button.close')} />
    </button>
  );
}
