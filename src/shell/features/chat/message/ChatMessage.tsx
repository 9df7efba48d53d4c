import { memo, type CSSProperties } from 'react';

import type { ChatReference } from '../../../../protocol/chat.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { LinkedText } from '../../../components/LinkedText.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { exactTime, messageTime } from '../dates.ts';
import { eventLine } from '../list/rules.ts';
import type { Letter } from '../outbox.ts';
import { timeOf } from '../rules.ts';
import { keyOf, type Message } from '../view/thread.ts';
import { Attachments, FilesOnTheWay } from './Attachments.tsx';
import { JoinCall } from './JoinCall.tsx';
import { LetterMenu, MessageMenu } from './MessageMenu.tsx';
import { canForward, deliveryOf } from './rules.ts';

import './message.css';

interface ChatMessageProps {
  message: Message;
  /** Set while the server has not confirmed the message. */
  letter?: Letter;
  chat: ChatReference;
  /** The colour of the author's name. */
  color?: string;
  /** Its first moment, in ms: a message of another day tells its date. */
  today: number;
  onDeleted(id: string): void;
}

const TICKS = {
  waiting: 'schedule',
  serverReceived: 'done',
  partnerReceived: 'done_all',
  partnerRead: 'done_all',
  refused: 'error',
};

const MARKS: Partial<Record<keyof typeof TICKS, string>> = { partnerRead: 'is-read', refused: 'is-refused' };

export const ChatMessage = memo(({ message, letter, chat, color, today, onDeleted }: ChatMessageProps) => {
  const { auth } = useShell();
  const t = useTexts();
  const { from, type, textContent, isForwarded, wasDeleted } = message;
  const date = new Date(timeOf(message));
  const time = (
    <time title={exactTime(date)} dateTime={date.toJSON()}>
      {messageTime(date, new Date(today))}
    </time>
  );

  if (type === 'event') {
    return (
      <li className="chat-event" data-key={keyOf(message)}>
        {eventLine(message, t)} {time}
        <JoinCall message={message} />
      </li>
    );
  }

  const isOwn = from?._id === auth.getCurrentUser()._id;
  const isInGroup = chat.type === 'group';
  const showsAuthor = isInGroup || !from?.name;
  const delivery = letter?.status === 'refused' ? 'refused' : deliveryOf(message);
  const deliveryText = t(`directive.chat.message.${delivery}`);
  const files = letter?.message.files;
  // Uploads take long, and a refused message needs its author.
  const isTold = delivery === 'refused' || files !== undefined;
  const forwardedText = t('directive.chat.message.isForwarded');
  const style: CSSProperties & { '--author'?: string } = { '--author': color };
  return (
    <li
      className={`chat-message ${isOwn ? 'is-own' : ''} ${isTold ? 'is-waiting' : ''}`}
      data-key={keyOf(message)}
    >
      <div className="chat-bubble">
        {(showsAuthor || isForwarded) && (
          <div className="chat-bubble-head" style={style}>
            {isForwarded && (
              <span title={forwardedText}>
                <Icon name="shortcut" size={16} label={forwardedText} />
                {!isInGroup && t('directive.chat.message.isForwardedShort')}
              </span>
            )}
            {showsAuthor && <b>{from?.name || t('directive.chat.deletedUser')}</b>}
          </div>
        )}
        {files ? <FilesOnTheWay files={files} /> : <Attachments chat={chat._id} message={message} />}
        {wasDeleted && <p className="is-deleted">{t('directive.chat.message.messageDeleted')}</p>}
        {textContent && (
          <p dir="auto">
            <LinkedText text={textContent} />
          </p>
        )}
        <div className="chat-bubble-info">
          {time}
          {isOwn && !wasDeleted && (
            <span className={`chat-ticks ${MARKS[delivery] ?? ''}`} title={deliveryText}>
              <Icon name={TICKS[delivery]} size={16} label={isTold ? undefined : deliveryText} />
              {isTold && (letter?.status === 'sent' ? t('directive.chat.sending') : deliveryText)}
            </span>
          )}
        </div>
      </div>
      {letter && <LetterMenu letter={letter} />}
      {canForward(message) && (
        <MessageMenu chat={chat} message={message} isOwn={isOwn} onDeleted={onDeleted} />
      )}
    </li>
  );
});
