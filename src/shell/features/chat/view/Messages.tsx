import { useMemo, useRef } from 'react';

import { SELDOM, useNow } from '../../../../ui/hooks/useNow.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { ErrorBoundary } from '../../../../ui/notices/ErrorBoundary.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { ChatMessage } from '../message/ChatMessage.tsx';
import { createOutbox } from '../outbox.ts';
import type { Chat } from '../rules.ts';
import type { Conversation } from './conversation.ts';
import { keyOf, type Message } from './thread.ts';
import { useScrolling } from './useScrolling.ts';

export function Messages({ chat, conversation }: { chat: Chat; conversation: Conversation }) {
  const { app, logger } = useShell();
  const t = useTexts();
  const area = useRef<HTMLElement>(null);
  const reading = useValue(conversation.reading);
  const isAway = useScrolling(area, conversation, reading);
  const { status, unread } = reading;
  const letters = useValue(useService(createOutbox).letters);
  const waiting = new Map(letters.map((letter) => [letter.message.uuid, letter]));
  const letterOf = ({ _id, uuid = '' }: Message) => (_id ? undefined : waiting.get(uuid));
  // A message that was given up is neither stored nor waiting.
  const messages = conversation
    .windowOf(reading)
    .messages.filter((message) => message._id || letterOf(message));
  const today = new Date(useNow(SELDOM)).setHours(0, 0, 0, 0);
  const { participants } = chat;
  const colors = useMemo(() => {
    const palette = app.colors({ amount: participants.length });
    return new Map(participants.map(({ user }, place) => [user?._id, String(palette[place])]));
  }, [app, participants]);

  return (
    <div className="chat-messages">
      <section
        ref={area}
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the keys scroll it
        tabIndex={0}
        aria-label={t('directive.chat.messages')}
        aria-busy={status === 'loading'}
      >
        {status === 'loading' && <ListNotice text={t('general.label.loading')} />}
        {status === 'failed' && (
          <ListNotice
            icon="cloud_off"
            text={t('directive.chat.error.notLoaded')}
            onRetry={() => void conversation.loadFirst()}
          />
        )}
        {status === 'ready' && messages.length === 0 && (
          <ListNotice icon="forum" text={t('directive.chat.noMessages')} />
        )}
        <ol aria-live={status === 'ready' && reading.start === null ? 'polite' : 'off'}>
          {messages.map((message) => (
            <ErrorBoundary key={keyOf(message)} onError={logger.error}>
              <ChatMessage
                message={message}
                letter={letterOf(message)}
                chat={chat}
                color={colors.get(message.from?._id)}
                today={today}
                onDeleted={conversation.showDeleted}
              />
            </ErrorBoundary>
          ))}
        </ol>
      </section>
      {unread > 0 && (
        <button
          type="button"
          className="bar-button is-primary chat-unread"
          onClick={conversation.scrollToLatest}
        >
          {t('directive.chat.unread', { num: unread })}
        </button>
      )}
      {isAway && (
        <IconButton
          className="chat-latest"
          icon="keyboard_double_arrow_down"
          label={t('directive.chat.latest')}
          onClick={conversation.scrollToLatest}
        />
      )}
    </div>
  );
}
